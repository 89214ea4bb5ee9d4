/** The text before the last dot; empty when there is none. */
export function getFileNameWithoutExt(fileName: string): string {
  return fileName.slice(0, Math.max(fileName.lastIndexOf('.'), 0))
}

/** The extension with its dot; empty when there is none. */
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
