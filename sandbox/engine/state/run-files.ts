import { join } from 'node:path'

/**
 * Both functions return the path of a file that belongs to one run of a robot. The files of a run are in a
 * folder that is named after the id of the run record.
 */
export const getLogPath = (runFolder: string, recordId: string): string =>
  join(runFolder, recordId, 'log.jsonl')
export const getDataTablePath = (runFolder: string, recordId: string): string =>
  join(runFolder, recordId, 'data_table.xlsx')
