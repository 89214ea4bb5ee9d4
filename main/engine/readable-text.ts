import { isUtf8 } from 'node:buffer'

/** Python and the tools that it calls write in UTF-8, or in the code page of a Chinese Windows. */
export function readableText(line: Buffer): string {
  return isUtf8(line) ? line.toString() : new TextDecoder('gb18030').decode(line)
}
