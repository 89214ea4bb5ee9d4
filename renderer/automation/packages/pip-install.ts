/*
 * Installs one package through a stream that the engine sends. The name and version are checked
 * before the stream opens. The text of each event then goes to the caller as output, until a text
 * with the failed or done marker settles the promise and aborts the stream.
 */
import type { Requirement } from '@/api/console/requirements'
import { openPipInstall } from '@/api/engine/packages'
import { t } from '@/foundation/i18n/i18n'
import { INSTALL_DONE, INSTALL_FAILED, PACKAGE_NAME, PACKAGE_VERSION } from '@common/python-packages'
import { isJSON } from 'es-toolkit'

function textOf(data: string): string {
  const stdout: unknown = isJSON(data) ? JSON.parse(data)?.stdout : undefined
  return typeof stdout === 'string' ? stdout : data
}

/** Has the engine install a package for a robot. Rejects with the reason unless the engine says that it is done. */
export async function pipInstall(wanted: Requirement, onOutput?: (text: string) => void): Promise<void> {
  if (!PACKAGE_NAME.test(wanted.packageName)) throw new Error(t('pythonPackage.badName'))
  if (!PACKAGE_VERSION.test(wanted.packageVersion)) throw new Error(t('pythonPackage.badVersion'))

  const stream = new AbortController()
  await new Promise<void>((resolve, reject) => {
    function read(text: string): void {
      // Failure is tested first, so a text with both markers rejects. Other text returns before
      // the abort.
      if (text.includes(INSTALL_FAILED)) reject(new Error(text))
      else if (text.includes(INSTALL_DONE)) resolve()
      else return text ? onOutput?.(text) : undefined
      stream.abort()
    }
    const onEnd = () => reject(new Error(t('pythonPackage.brokenOff')))
    openPipInstall(wanted, ({ data }) => read(textOf(data)), reject, { onEnd, signal: stream.signal })
  })
}
