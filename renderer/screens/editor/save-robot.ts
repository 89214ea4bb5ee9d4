import { useProcessStore } from '@/automation/project/document/process-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { reportFailure } from '@/foundation/page/failures'

/**
 * Resolves to whether the action has succeeded. The user has already seen the error message of a failed
 * request.
 */
export const hasSucceeded = (action: Promise<void>): Promise<boolean> =>
  action.then(
    () => true,
    (failure) => {
      reportFailure(failure)
      return false
    },
  )

/** Saves all processes and modules of the open robot. Resolves to whether that has succeeded. */
export const saveRobot = () => hasSucceeded(useSavingStore().saveProject())

/**
 * Saves the robot before an action that uses the stored version, such as a run. Also resolves to false if the
 * robot was changed on another computer, so that the user sees these changes first.
 */
export const saveRobotBeforeRun = () => hasSucceeded(useSavingStore().saveBeforeRun())

/**
 * Saves only the active process or module. So if another one cannot be saved, the user can still switch
 * between tabs.
 */
export const saveActiveProcess = () =>
  hasSucceeded(useSavingStore().saveSingleEntry(useProcessStore().activeProcessId))
