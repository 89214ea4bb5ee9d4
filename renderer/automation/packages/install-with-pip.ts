import type { Requirement } from '@/api/console/requirements'
import { openPipInstall } from '@/api/engine/packages'
import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { INSTALL_DONE, INSTALL_FAILED, PACKAGE_NAME, PACKAGE_VERSION } from '@common/python-packages'
import { isPlainObject } from 'es-toolkit'

function textOf(data: string): string {
  const parsed = parseJson(data)
  return isPlainObject(parsed) && typeof parsed.stdout === 'string' ? parsed.stdout : data
}

/**
 * Tells the engine to install a Python package for a robot. Rejects with an error message if the installation
 * fails or doesn't complete.
 */
export async function installWithPip(
  requirement: Requirement,
  onOutput?: (text: string) => void,
): Promise<void> {
  if (!PACKAGE_NAME.test(requirement.packageName)) throw new Error(t('pythonPackage.badName'))
  if (!PACKAGE_VERSION.test(requirement.packageVersion)) throw new Error(t('pythonPackage.badVersion'))

  const stream = new AbortController()
  await new Promise<void>((resolve, reject) => {
    function read(text: string): void {
      const hasFailed = text.includes(INSTALL_FAILED)
      if (hasFailed || text.includes(INSTALL_DONE)) {
        if (hasFailed) reject(new Error(text))
        else resolve()
        stream.abort()
      } else if (text) {
        onOutput?.(text)
      }
    }
    const onEnd = () => reject(new Error(t('pythonPackage.brokenOff')))
    openPipInstall(requirement, ({ data }) => read(textOf(data)), reject, { onEnd, signal: stream.signal })
  })
}
