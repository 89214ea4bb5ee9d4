import type { RunLogLine } from '@/automation/run/log-line'
import { t } from '@/foundation/i18n/i18n'
import type { CodeError } from '../chat/chat-context'

function formatError(content: string, traceback: string): string {
  const ownFrame = traceback.split('\n').findLast((line) => line.includes('File ') && line.includes('smart'))
  const lineNumber = ownFrame?.match(/line\s+(\d+)/i)?.[1]
  if (!lineNumber) return content
  const errorMessage = /执行错误\s*(.+)/.exec(content)?.[1]?.trim() ?? content
  return t('smartComponent.sourceCodeError', { lineNumber, errorMessage })
}

/**
 * Returns the errors that the language model can repair: errors in Python code that the log reports with a
 * traceback.
 */
export const findRepairableErrors = (lines: readonly RunLogLine[]): CodeError[] =>
  lines.flatMap(({ logLevel, logType, content, error_traceback }) =>
    logLevel === 'error' && logType === 'code' && error_traceback
      ? { content, error_traceback, formattedContent: formatError(content, error_traceback) }
      : [],
  )
