/** One field with what ends it: a comma, a line break or the end of the text. */
const field = /(?:"([^"]*(?:""[^"]*)*)"|([^,\r\n]*))(,|\r\n|\r|\n|$)/g

/** The records of a comma-separated text, without empty lines. */
export function parseCsv(text: string): string[][] {
  const records: string[][] = []
  let record: string[] = []
  for (const [, quoted, plain = '', end] of text.matchAll(field)) {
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
