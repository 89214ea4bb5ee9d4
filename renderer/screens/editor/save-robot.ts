import { useProcessStore } from '@/automation/project/document/process-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { reportFailure } from '@/foundation/page/failures'

/** Whether something worked. If not, the HTTP client has told why. */
export const hasWorked = (action: Promise<void>): Promise<boolean> =>
  action.then(
    () => true,
    (failure) => {
      reportFailure(failure)
      return false
    },
  )

/** Saves all of the open robot. */
export const saveRobot = () => hasWorked(useSavingStore().saveProject())

/** The same for what works with it as it is stored, such as a run: that is what the user sees here. */
export const saveShownRobot = () => hasWorked(useSavingStore().saveAsShown())

/** Saves only the process or module that is shown: one that the service refuses keeps nobody from the others. */
export const saveShownEntry = () => hasWorked(useSavingStore().saveOnly(useProcessStore().activeProcessId))
