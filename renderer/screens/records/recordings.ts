import type { RobotExecuteRecord } from '@/api/console/records'
import { checkVideoExist } from '@/api/engine/recordings'
import { uniq } from 'es-toolkit'

const VIDEO_FILE = /\.(mp4|m4v|mpe?g|mov|avi|mkv|webm|wmv|flv|3gp|ogv)$/i

/**
 * Returns whether the path belongs to a video file. All other files are ignored for security: the path comes
 * from the console, and the operating system opens the file, so a script would be executed.
 */
const isVideo = (path?: string): path is string => VIDEO_FILE.test(path ?? '')

export const flattenRecords = (records: RobotExecuteRecord[]): RobotExecuteRecord[] =>
  records.flatMap((record) => [record, ...flattenRecords(record.children ?? [])])

/**
 * Sets `videoExist` of all records: `0` if the video exists on this computer, otherwise `1`. A single request
 * checks all videos.
 */
export async function updateVideoExist(records: RobotExecuteRecord[]): Promise<void> {
  const all = flattenRecords(records)
  const paths = uniq(all.map(({ videoLocalPath }) => videoLocalPath).filter(isVideo))
  const existing = paths.length ? await checkVideoExist(paths).catch((): string[] => []) : []
  for (const record of all) {
    record.videoExist = isVideo(record.videoLocalPath) && existing.includes(record.videoLocalPath) ? '0' : '1'
  }
}
