import { spawnSync } from 'node:child_process'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { LocalFamily } from '../family'

function clipboardCommand(isHtml: boolean): [program: string, options: string[]] {
  if (process.platform === 'darwin') return ['pbpaste', []]
  return ['xclip', ['-selection', 'clipboard', '-out', ...(isHtml ? ['-target', 'text/html'] : [])]]
}

function readClipboard(isHtml: boolean): string {
  const options = { encoding: 'utf8', timeout: 3000 } as const
  const { status, stdout, stderr } = spawnSync(...clipboardCommand(isHtml), options)
  if (status === 0) return stdout
  // A clipboard without text, or without HTML.
  if (stderr?.includes('not available')) return ''
  throw new Failure(
    t(
      '无法读取剪贴板，需要 xclip 和图形桌面',
      'The clipboard cannot be read: this takes xclip and a graphical desktop',
    ),
  )
}

export const clipboardRequests: LocalFamily = ({ post }) => {
  post('/scheduler/clipboard', (args) => ({ content: readClipboard(args.isTrue('is_html')) }))
}
