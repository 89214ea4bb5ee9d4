import { getRequireList } from '@/api/console/requirements'
import { getPackageVersion } from '@/api/engine/packages'
import { resolveToList } from '@/api/request'
import { installWithPip } from '@/automation/packages/install-with-pip'
import { pipMirrorList } from '@/automation/packages/pip-mirrors'
import { usePythonPackageStore } from '@/automation/packages/python-package-store'
import { normalizePackageName, saveRequiredPackage } from '@/automation/packages/save-required-package'
import { useProcessStore } from '@/automation/project/document/process-store'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { t } from '@/foundation/i18n/i18n'
import { reportFailure } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { computed, shallowRef } from 'vue'
import { createPageContext } from '../create-page-context'

/**
 * Checks which Python packages are needed by the code that the language model has written, and installs the
 * packages that the robot doesn't have yet.
 */
export function createPackageCheckContext() {
  const robotId = useProcessStore().project.id
  const lackPackages = shallowRef<string[]>([])
  /**
   * The packages that were missing before the installation. This list doesn't change during the installation,
   * so that the page can show afterwards which packages were installed.
   */
  const initialLackPackages = shallowRef<string[]>([])
  const installation = shallowRef<Promise<void>>()
  const hasLackPackages = computed(() => lackPackages.value.length > 0)
  const startCheck = createLatestRequestCheck()
  let lastCheck = Promise.resolve()

  async function check(packages: string[]): Promise<void> {
    const isNewest = startCheck()
    initialLackPackages.value = []
    const required = packages.length > 0 ? await resolveToList(getRequireList({ robotId })) : []
    if (!isNewest()) return
    const names = new Set(required.map(({ packageName }) => normalizePackageName(packageName)))
    lackPackages.value = packages.filter((name) => !names.has(normalizePackageName(name)))
    initialLackPackages.value = lackPackages.value
  }

  const setPackages = (packages: string[]) =>
    (lastCheck = check(packages).catch((error) => console.warn('检查依赖失败:', error)))

  async function addToRequirements(packageName: string): Promise<void> {
    const { version } = await getPackageVersion({ robotId, packageName })
    await saveRequiredPackage({ robotId, packageName, packageVersion: version, mirror: '' })
    await usePythonPackageStore().updatePythonList()
  }

  async function installEach(): Promise<void> {
    await lastCheck
    const installed = new Set<string>()
    for (const packageName of lackPackages.value) {
      try {
        await installWithPip({ robotId, packageName, packageVersion: '', mirror: pipMirrorList[0].value })
        installed.add(packageName)
        // The package is installed now. If it can't be added to the list of the robot's packages, continue
        // nevertheless: the next check then just reports the package as missing again.
        await addToRequirements(packageName).catch(reportFailure)
      } catch (error) {
        console.warn(`安装 ${packageName} 失败:`, error)
        void message.error(t('smartComponent.installPackageFailed', { packageName }))
      }
    }
    if (installed.size > 0) lackPackages.value = lackPackages.value.filter((name) => !installed.has(name))
  }

  /**
   * Installs all missing packages. The promise never rejects: packages that couldn't be installed stay in
   * `lackPackages`. During an installation, further calls return the promise of this installation.
   */
  const installAllPackages = () =>
    (installation.value ??= installEach().finally(() => (installation.value = undefined)))

  return {
    lackPackages,
    initialLackPackages,
    hasLackPackages,
    isInstalling: computed(() => hasLackPackages.value && Boolean(installation.value)),
    isInstallCompleted: computed(() => initialLackPackages.value.length > 0 && !hasLackPackages.value),
    setPackages,
    installAllPackages,
  }
}

export const [providePackageCheck, usePackageCheck] =
  createPageContext<ReturnType<typeof createPackageCheckContext>>('usePackageCheck')
