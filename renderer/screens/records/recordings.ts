import type { RobotExecuteRecord } from '@/api/console/records'
import { checkVideoExist } from '@/api/engine/recordings'
import { uniq } from 'es-toolkit'

const VIDEO_FILE = /\.(mp4|m4v|mpe?g|mov|avi|mkv|webm|wmv|flv|3gp|ogv)$/i

/**
 * Returns whether a path belongs to a video file. No other file may be opened: the path comes from the
 * server, and the operating system would execute a script.
 */
const isVideo = (path?: string): path is string => VIDEO_FILE.test(path ?? '')

export const flattenRecordTree = (records: RobotExecuteRecord[]): RobotExecuteRecord[] =>
  records.flatMap((record) => [record, ...flattenRecordTree(record.children ?? [])])

/**
 * Checks which videos of the runs exist on this computer. Sets `videoExist` of each run record to `0` if its
 * video exists, otherwise to `1`.
 */
export async function markExistingVideos(records: RobotExecuteRecord[]): Promise<void> {
  const all = flattenRecordTree(records)
  const paths = uniq(all.map(({ videoLocalPath }) => videoLocalPath).filter(isVideo))
  const existing = paths.length ? await checkVideoExist(paths).catch((): string[] => []) : []
  for (const record of all) {
    record.videoExist = isVideo(record.videoLocalPath) && existing.includes(record.videoLocalPath) ? '0' : '1'
  }
}
