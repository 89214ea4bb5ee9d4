/** Where a page gets an upload; empty for none. */
export const downloadPath = (fileId: string) => fileId && `/api/resource/file/download?fileId=${fileId}`
