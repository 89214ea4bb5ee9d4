import { isUtf8 } from 'node:buffer'

/** Decodes a line of the engine's output. The engine writes UTF-8 or, on a Chinese Windows, GB 18030. */
export function decodeOutputLine(line: Buffer): string {
  return isUtf8(line) ? line.toString() : new TextDecoder('gb18030').decode(line)
}
