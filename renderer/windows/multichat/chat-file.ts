import { shallowReactive } from 'vue'
import { utilsManager } from '@/foundation/platform/platform'
import { decodeTextLeniently } from '@/ui/spreadsheet/decode-text'

export interface ChatFileInfo {
  path: string
  name: string
  suffix: string
  /** The bytes of the file. Undefined until the file has been read, and if it can't be read. */
  content?: Uint8Array
  /** The translation key of the error message if the user can't ask questions about the file. */
  problem?: 'multiChat.fileUnreadable' | 'multiChat.fileWithoutText'
  /** The text of the file, which is sent to the language model. Only empty if there is a `problem`. */
  text: Promise<string>
}

async function extractText(bytes: Uint8Array, suffix: string): Promise<string> {
  if (suffix === 'pdf') return (await import('./pdf/pdf-document')).extractPdfText(bytes)
  if (suffix === 'doc') return (await import('./doc-text')).extractDocText(bytes)
  if (suffix === 'docx') return (await import('./docx-text')).extractDocxText(bytes)
  return decodeTextLeniently(bytes)
}

export function openChatFile(path: string): ChatFileInfo {
  const name = path.split(/[/\\]/).at(-1) ?? ''
  const suffix = name.slice(name.lastIndexOf('.') + 1).toLowerCase()

  async function read(): Promise<string> {
    const content = await utilsManager.readFile(path, null).catch(console.warn)
    if (content) file.content = content
    const text = content && (await extractText(content, suffix).catch(console.warn))
    if (text?.trim()) return text
    file.problem = content ? 'multiChat.fileWithoutText' : 'multiChat.fileUnreadable'
    return ''
  }

  const file: ChatFileInfo = shallowReactive({ path, name, suffix, text: read() })
  return file
}
