/*
 * Starts a robot from a list while a global loading indicator is shown. `finally` closes the
 * indicator even if the start fails, and the error still reaches the caller.
 */
import { useRunningStore } from '@/automation/run/running-store'
import { t } from '@/foundation/i18n/i18n'
import { globalLoading } from '@/ui'

type ListedRobot = Parameters<ReturnType<typeof useRunningStore>['startSlice']>[0]

export async function runRobotFromList(robot: ListedRobot): Promise<void> {
  globalLoading.open({ msg: t('loading') })
  try {
    await useRunningStore().startSlice(robot)
  } finally {
    globalLoading.close()
  }
}
