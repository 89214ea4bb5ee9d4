import type { VersionDescription } from '@/api/console/robot-versions'
import { updateImageAddresses } from '@/foundation/transport/env'
import { createUploadedEntry, type UploadEntry } from './upload-entry'

type FileFields = 'fileId' | 'fileName' | 'videoId' | 'videoName'

/** The description of a version in the format of the publish form. */
export interface RobotPublishData extends Omit<VersionDescription, FileFields> {
  appendix: UploadEntry[]
  video: UploadEntry[]
}

export function toPublishData(latest: Partial<VersionDescription>): RobotPublishData {
  const { version = 1, name = '', icon = '', color = '' } = latest
  const { introduction = '', useDescription = '', updateLog = '' } = latest
  const listOf = (id?: string, fileName = '') => (id ? [createUploadedEntry(id, fileName)] : [])
  return {
    version: Number(version),
    name,
    icon,
    color,
    introduction,
    useDescription: updateImageAddresses(useDescription),
    updateLog,
    appendix: listOf(latest.fileId, latest.fileName),
    video: listOf(latest.videoId, latest.videoName),
  }
}

export function toVersionDescription({
  appendix: [file],
  video: [video],
  ...texts
}: RobotPublishData): VersionDescription {
  return {
    ...texts,
    fileId: file?.uid ?? '',
    fileName: file?.name ?? '',
    videoId: video?.uid ?? '',
    videoName: video?.name ?? '',
  }
}
