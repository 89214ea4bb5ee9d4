/**
 * Whether `text` contains `searchText`. Upper and lower case count as equal, and spaces around
 * the search text are ignored.
 */
export const matchesSearchText = (text: string, searchText: string): boolean =>
  text.toLowerCase().includes(searchText.trim().toLowerCase())
