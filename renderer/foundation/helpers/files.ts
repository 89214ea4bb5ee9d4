/** Returns the text before the last dot, or an empty string if the name contains no dot. */
export function getFileNameWithoutExt(fileName: string): string {
  return fileName.slice(0, Math.max(fileName.lastIndexOf('.'), 0))
}

/** Returns the extension with its dot, or an empty string if the name contains no dot. */
export function getFileExtension(fileName: string): string {
  const dot = fileName.lastIndexOf('.')
  return dot < 0 ? '' : fileName.slice(dot)
}

export function readBlobAsText(blob: Blob): Promise<string> {
  return blob.text()
}

export function blobToFile(blob: Blob, name: string): File {
  return new File([blob], name, { type: blob.type })
}
