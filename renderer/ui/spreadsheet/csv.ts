/** Matches one field and the character after it: a comma, a line break or the end of the text. */
const FIELD = /(?:"([^"]*(?:""[^"]*)*)"|([^,\r\n]*))(,|\r\n|\r|\n|$)/g

/** Splits a comma-separated text into rows, and each row into its fields. Empty lines are skipped. */
export function parseCsv(text: string): string[][] {
  const records: string[][] = []
  let record: string[] = []
  for (const [, quoted, plain = '', end] of text.matchAll(FIELD)) {
    record.push(quoted?.replaceAll('""', '"') ?? plain)
    if (end === ',') continue
    if (record.length > 1 || record[0]) records.push(record)
    record = []
  }
  return records
}

export function formatCsvRecord(fields: readonly unknown[]): string {
  const texts = fields.map((value) => String(value ?? ''))
  return `${texts.map((text) => (/[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text)).join()}\r\n`
}
