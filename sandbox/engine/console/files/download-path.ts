/** Returns the URL path for downloading an uploaded file. If the id is empty, the path is empty too. */
export const getDownloadPath = (fileId: string): string =>
  fileId && `/api/resource/file/download?fileId=${fileId}`
