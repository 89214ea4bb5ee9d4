import { join } from 'node:path'

/** What a run leaves behind lies in a folder named by its record, where pages may read it. */
export const logFileOf = (runFolder: string, recordId: string) => join(runFolder, recordId, 'log.jsonl')
export const workbookOf = (runFolder: string, recordId: string) =>
  join(runFolder, recordId, 'data_table.xlsx')
