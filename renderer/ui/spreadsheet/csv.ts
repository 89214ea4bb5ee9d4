/** Returns a pattern that matches one field and the separator, line break or end of the text after it. */
const createFieldPattern = (separator: string) =>
  new RegExp(`(?:"([^"]*(?:""[^"]*)*)"|([^${separator}\\r\\n]*))([${separator}]|\\r\\n|\\r|\\n|$)`, 'g')

/** Splits a text into rows, and each row into its fields. Empty lines are skipped. */
export function parseCsv(text: string, separator = ','): string[][] {
  const records: string[][] = []
  let record: string[] = []
  for (const [, quoted, plain = '', end] of text.matchAll(createFieldPattern(separator))) {
    record.push(quoted?.replaceAll('""', '"') ?? plain)
    if (end === separator) continue
    if (record.length > 1 || record[0]) records.push(record)
    record = []
  }
  return records
}

export function formatCsvRecord(fields: readonly unknown[]): string {
  const texts = fields.map((value) => String(value ?? ''))
  return `${texts.map((text) => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)).join()}\r\n`
}
