/*
 * Converts the description of a version between the format of the server and that of the
 * publishing form. The server has an id and a name for each file, while the form has a list of
 * upload entries. The file `f1` with the name `old.txt` becomes a list with one entry, and is
 * turned back into the two fields for publishing.
 */
import type { VersionDescription } from '@/api/console/robot-versions'
import { replacePortInImageAddresses } from '@/foundation/transport/env'
import { createUploadedEntry, type UploadEntry } from './upload-entry'

type FileFields = 'fileId' | 'fileName' | 'videoId' | 'videoName'

/**
 * What the user enters when publishing a version of a robot, such as the name, the introduction and the
 * attached files.
 */
export interface RobotPublishData extends Omit<VersionDescription, FileFields> {
  appendix: UploadEntry[]
  video: UploadEntry[]
}

export function toPublishFormData(latestVersion: Partial<VersionDescription>): RobotPublishData {
  const { version = 1, name = '', icon = '', color = '' } = latestVersion
  const { introduction = '', useDescription = '', updateLog = '' } = latestVersion
  // The id decides whether there is a file. A name without an id gives an empty list.
  const listOf = (id?: string, fileName = '') => (id ? [createUploadedEntry(id, fileName)] : [])
  return {
    version: Number(version),
    name,
    icon,
    color,
    introduction,
    useDescription: replacePortInImageAddresses(useDescription),
    updateLog,
    appendix: listOf(latestVersion.fileId, latestVersion.fileName),
    video: listOf(latestVersion.videoId, latestVersion.videoName),
  }
}

/**
 * Only the first entry of each list is used. An empty list gives an empty id and name, so a
 * removed file is also removed from the description.
 */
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
