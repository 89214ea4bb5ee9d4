import { useProcessStore } from '@/automation/project/document/process-store'
import { useSavingStore } from '@/automation/project/document/saving-store'
import { reportFailure } from '@/foundation/page/failures'

/**
 * Resolves to true if the promise is fulfilled, and to false if it is rejected. The user is informed about a
 * rejection, unless the HTTP client has already shown the error.
 */
export const hasSucceeded = (promise: Promise<void>): Promise<boolean> =>
  promise.then(
    () => true,
    (failure) => {
      reportFailure(failure)
      return false
    },
  )

/** Saves all flows and Python modules of the open robot. Resolves to whether this has succeeded. */
export const saveRobot = (): Promise<boolean> => hasSucceeded(useSavingStore().saveProject())

/**
 * Saves the robot before a command that uses the stored version, such as Run or Publish. Also resolves to
 * false if the robot was changed on another computer, so that the user sees these changes first.
 */
export const saveRobotBeforeRun = (): Promise<boolean> => hasSucceeded(useSavingStore().saveBeforeRun())

/**
 * Saves only the flow or Python module in the active tab. So the user can still switch between tabs if
 * another flow can't be saved.
 */
export const saveActiveProcess = (): Promise<boolean> =>
  hasSucceeded(useSavingStore().saveSingleEntry(useProcessStore().activeProcessId))
