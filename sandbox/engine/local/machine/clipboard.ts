import { spawnSync } from 'node:child_process'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { LocalRequestGroup } from '../local-request-group'

/**
 * Time limit for reading the clipboard. The limit is long, because PowerShell can take several seconds just
 * to start.
 */
const LIMIT_MS = 10_000

const isWindows = process.platform === 'win32'

/**
 * A PowerShell script that prints the content of the clipboard in base64. If it printed plain text, all
 * characters that are missing in the code page of Windows would be lost.
 */
const windowsScript = (isHtml: boolean) => `
  Add-Type -AssemblyName PresentationCore
  $text = [Windows.Clipboard]::GetText('${isHtml ? 'Html' : 'UnicodeText'}')
  [Convert]::ToBase64String([Text.Encoding]::UTF8.GetBytes($text))`

function clipboardCommand(isHtml: boolean): [program: string, options: string[]] {
  if (isWindows) return ['powershell', ['-NoProfile', '-NonInteractive', '-Command', windowsScript(isHtml)]]
  if (process.platform === 'darwin') return ['pbpaste', []]
  return ['xclip', ['-selection', 'clipboard', '-out', ...(isHtml ? ['-target', 'text/html'] : [])]]
}

function textFromWindows(output: string, isHtml: boolean): string {
  const text = Buffer.from(output, 'base64').toString()
  // Windows puts several lines before the HTML, which say where the HTML begins and ends. Remove these lines.
  return isHtml ? text.replace(/^[^<]+/, '') : text
}

function readClipboard(isHtml: boolean): string {
  const options = { encoding: 'utf8', timeout: LIMIT_MS, maxBuffer: Infinity, windowsHide: true } as const
  const { status, stdout, stderr } = spawnSync(...clipboardCommand(isHtml), options)
  if (status === 0) return isWindows ? textFromWindows(stdout, isHtml) : stdout
  // The command fails if the clipboard contains no text, or no HTML if HTML was requested. Treat this like an
  // empty clipboard.
  if (stderr?.includes('not available')) return ''
  throw new Failure(
    isWindows
      ? t('无法读取剪贴板，请重试', 'The clipboard cannot be read, please try again')
      : t(
          '无法读取剪贴板，需要 xclip 和图形桌面',
          'The clipboard cannot be read: this takes xclip and a graphical desktop',
        ),
  )
}

export const clipboardRequests: LocalRequestGroup = ({ post }) => {
  post('/scheduler/clipboard', (args) => ({ content: readClipboard(args.isTrue('is_html')) }))
}
