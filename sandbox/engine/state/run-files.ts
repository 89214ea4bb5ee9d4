import { join } from 'node:path'

/** The files of a run are in a folder named after the id of the run's record. Pages may read them. */
export const getLogPath = (runFolder: string, recordId: string) => join(runFolder, recordId, 'log.jsonl')
export const getWorkbookPath = (runFolder: string, recordId: string) =>
  join(runFolder, recordId, 'data_table.xlsx')
