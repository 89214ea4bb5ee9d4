function encodingOf(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le'
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return 'utf-16be'
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes)
    return 'utf-8'
  } catch {
    // What a Chinese Windows writes unless it is told otherwise.
    return 'gb18030'
  }
}

function checked(text: string): string {
  if (text.includes('\0')) throw new Error('Not a text')
  return text
}

/** The text of a file, which does not name its encoding. Throws for bytes that are no text. */
export const textOf = (bytes: Uint8Array) =>
  checked(new TextDecoder(encodingOf(bytes), { fatal: true }).decode(bytes))

/** Takes any other encoding, too, but for its special letters: each of them is a "�". */
export function roughTextOf(bytes: Uint8Array): string {
  try {
    return textOf(bytes)
  } catch {
    return checked(new TextDecoder().decode(bytes))
  }
}
