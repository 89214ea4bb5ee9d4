import {
  deleteRequire,
  updateRequire,
  type PackageRecord,
  type Requirement,
} from '@/api/console/requirements'
import { getPackageVersion } from '@/api/engine/packages'
import { t } from '@/foundation/i18n/i18n'
import { message } from '@/ui'
import { useProcessStore } from '../project/document/process-store'
import { pythonLoadingModal } from './package-modals'
import { installWithPip } from './install-with-pip'
import { usePythonPackageStore, type PackageOperation } from './python-package-store'
import { saveRequiredPackage } from './save-required-package'

type OnOutput = (text: string) => void

const outcomes = {
  installing: { success: 'pythonPackage.installSuccess', failure: 'pythonPackage.installFail' },
  upgrading: { success: 'pythonPackage.upgradeSuccess', failure: 'pythonPackage.upgradeFail' },
  uninstalling: { success: 'pythonPackage.uninstallSuccess', failure: 'pythonPackage.uninstallFail' },
} as const

/**
 * Installs, upgrades or uninstalls Python packages while a modal blocks the page. Then shows a success or
 * error message. Resolves to whether the operation was successful.
 */
async function perform(
  operation: PackageOperation,
  work: (robotId: string) => Promise<void>,
): Promise<boolean> {
  const store = usePythonPackageStore()
  if (store.pyLoadingType) return false
  const process = useProcessStore()
  const isStillOpen = process.createOpenCheck()
  store.pyLoadingType = operation
  void pythonLoadingModal.open({ text: t(`pythonPackage.${operation}`) })
  try {
    await work(process.project.id)
    void message.success(t(outcomes[operation].success))
    return true
  } catch {
    void message.error(t(outcomes[operation].failure))
    return false
  } finally {
    store.pyLoadingType = undefined
    pythonLoadingModal.close()
    // Reload the list even after a failure: if several packages were upgraded, the first upgrades may have
    // been successful.
    if (isStillOpen()) void store.updatePythonList()
  }
}

/** Installs a Python package. Resolves to the package with the version that was actually installed. */
async function install(wanted: Requirement, onOutput: OnOutput): Promise<Requirement> {
  try {
    await installWithPip(wanted, onOutput)
  } catch (error) {
    onOutput(`${error instanceof Error ? error.message : String(error)}\n`)
    throw error
  }
  return { ...wanted, packageVersion: (await getPackageVersion(wanted)).version }
}

export const installPackage = (option: Omit<Requirement, 'robotId'>, onOutput: OnOutput) =>
  perform('installing', async (robotId) =>
    saveRequiredPackage(await install({ ...option, robotId }, onOutput)),
  )

export const upgradePackage = (records: PackageRecord[]) =>
  perform('upgrading', async (robotId) => {
    const store = usePythonPackageStore()
    store.upgradeOutput = ''
    for (const record of records) {
      const latest = { ...record, robotId, packageVersion: '' }
      await updateRequire(await install(latest, (text) => (store.upgradeOutput += text)))
    }
  })

/**
 * Removes Python packages from the list of packages that the robot needs. The engine doesn't uninstall them.
 */
const uninstallPackage = (records: PackageRecord[]) =>
  perform('uninstalling', (robotId) => deleteRequire({ robotId, idList: records.map(({ id }) => id) }))

const ask = (text: string) => pythonLoadingModal.open({ text, isQuestion: true })

export async function upgradeModal(records: PackageRecord[]): Promise<void> {
  if (await ask(t('pythonPackage.upgradePythonTip'))) await upgradePackage(records)
}

export async function uninstallModal(records: PackageRecord[]): Promise<void> {
  if (await ask(t('pythonPackage.uninstallTip'))) await uninstallPackage(records)
}
