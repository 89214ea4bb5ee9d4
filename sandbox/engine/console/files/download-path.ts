/**
 * Returns the path from which a page can download an uploaded file. For an empty id, the path is empty too.
 */
export const getDownloadPath = (fileId: string) => fileId && `/api/resource/file/download?fileId=${fileId}`
