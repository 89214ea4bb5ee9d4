import type { RobotExecuteRecord } from '@/api/console/records'
import { checkVideoExist } from '@/api/engine/recordings'
import { uniq } from 'es-toolkit'

const VIDEO_FILE = /\.(mp4|m4v|mpe?g|mov|avi|mkv|webm|wmv|flv|3gp|ogv)$/i

/** The path comes from the console and is opened by the system, which would run a script. */
const isVideo = (path?: string): path is string => VIDEO_FILE.test(path ?? '')

export const withChildren = (records: RobotExecuteRecord[]): RobotExecuteRecord[] =>
  records.flatMap((record) => [record, ...withChildren(record.children ?? [])])

/** Sets `videoExist` by what is on this machine, with one question for all. */
export async function markRecordings(records: RobotExecuteRecord[]): Promise<void> {
  const all = withChildren(records)
  const paths = uniq(all.map(({ videoLocalPath }) => videoLocalPath).filter(isVideo))
  const existing = paths.length ? await checkVideoExist(paths).catch((): string[] => []) : []
  for (const record of all) {
    record.videoExist = isVideo(record.videoLocalPath) && existing.includes(record.videoLocalPath) ? '0' : '1'
  }
}
