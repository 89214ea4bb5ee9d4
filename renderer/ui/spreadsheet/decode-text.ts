function detectEncoding(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return 'utf-16le'
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return 'utf-16be'
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes)
    return 'utf-8'
  } catch {
    // If the text isn't encoded in UTF-8, assume the default encoding of Chinese Windows.
    return 'gb18030'
  }
}

function rejectBinaryContent(text: string): string {
  if (text.includes('\0')) throw new Error('Not a text')
  return text
}

/** Decodes a text file and detects its encoding. Throws an error if the bytes aren't text. */
export const decodeText = (bytes: Uint8Array): string =>
  rejectBinaryContent(new TextDecoder(detectEncoding(bytes), { fatal: true }).decode(bytes))

/**
 * Decodes a text file like `decodeText`, but doesn't fail if the encoding is unknown. Characters that can't
 * be decoded become "�".
 */
export function decodeTextLeniently(bytes: Uint8Array): string {
  try {
    return decodeText(bytes)
  } catch {
    return rejectBinaryContent(new TextDecoder().decode(bytes))
  }
}
