/** As all searches in lists compare. */
export const contains = (text: string, wanted: string) =>
  text.toLowerCase().includes(wanted.trim().toLowerCase())
