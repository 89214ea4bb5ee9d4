import { getRequireList } from '@/api/console/requirements'
import { getPackageVersion } from '@/api/engine/packages'
import { orNoRows } from '@/api/request'
import { pipInstall } from '@/automation/packages/pip-install'
import { pipMirrorList } from '@/automation/packages/pip-mirrors'
import { usePythonPackageStore } from '@/automation/packages/python-package-store'
import { comparableName, recordRequirement } from '@/automation/packages/record-requirement'
import { useProcessStore } from '@/automation/project/document/process-store'
import { createQuestions } from '@/foundation/helpers/questions'
import { t } from '@/foundation/i18n/i18n'
import { reportFailure } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { computed, shallowRef } from 'vue'
import { pageContext } from '../page-context'

/** The Python packages that the edited version needs, against those of the robot. */
export function createPackageCheckContext() {
  const robotId = useProcessStore().project.id
  const lackPackages = shallowRef<string[]>([])
  /** Stays while they are installed, so that the bar can list what was done. */
  const initialLackPackages = shallowRef<string[]>([])
  const installation = shallowRef<Promise<void>>()
  const hasLackPackages = computed(() => lackPackages.value.length > 0)
  const ask = createQuestions()
  let lastCheck = Promise.resolve()

  async function check(packages: string[]): Promise<void> {
    const isNewest = ask()
    initialLackPackages.value = []
    const required = packages.length > 0 ? await orNoRows(getRequireList({ robotId })) : []
    if (!isNewest()) return
    const names = new Set(required.map(({ packageName }) => comparableName(packageName)))
    lackPackages.value = packages.filter((name) => !names.has(comparableName(name)))
    initialLackPackages.value = lackPackages.value
  }

  const setPackages = (packages: string[]) =>
    (lastCheck = check(packages).catch((error) => console.warn('检查依赖失败:', error)))

  async function record(packageName: string): Promise<void> {
    const { version } = await getPackageVersion({ robotId, packageName })
    await recordRequirement({ robotId, packageName, packageVersion: version, mirror: '' })
    await usePythonPackageStore().updatePythonList()
  }

  async function installEach(): Promise<void> {
    await lastCheck
    const installed = new Set<string>()
    for (const packageName of lackPackages.value) {
      try {
        await pipInstall({ robotId, packageName, packageVersion: '', mirror: pipMirrorList[0].value })
        installed.add(packageName)
        // The package is installed in any case. If it can't be recorded, the next check only lists it as missing again.
        await record(packageName).catch(reportFailure)
      } catch (error) {
        console.warn(`安装 ${packageName} 失败:`, error)
        void message.error(t('smartComponent.installPackageFailed', { packageName }))
      }
    }
    if (installed.size > 0) lackPackages.value = lackPackages.value.filter((name) => !installed.has(name))
  }

  /** Never rejects: what could not be installed stays in `lackPackages`. A second call waits for the first. */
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
  pageContext<ReturnType<typeof createPackageCheckContext>>('usePackageCheck')
