const pngPrefix = 'data:image/png;base64,'

export function isBase64Image(text?: string | null): boolean {
  return text?.includes(pngPrefix) ?? false
}

export function addBase64Prefix(base64: string): string {
  return pngPrefix + base64
}

export function removeBase64Prefix(text: string): string {
  return text.replace(pngPrefix, '')
}

/** Decodes Base64 text. In the result, each character stands for one byte, so only ASCII text is readable. */
export function base64ToString(base64: string): string {
  return atob(base64)
}

export function dataUrlToFile(dataUrl: string, fileName: string): File {
  const [head = '', base64 = ''] = dataUrl.split(',')
  const type = /:(.*?);/.exec(head)?.[1]
  if (type === undefined) throw new Error('Not a base64 data URL')
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
  return new File([bytes], fileName, { type })
}
