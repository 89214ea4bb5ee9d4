import { useSavingStore } from '@/automation/project/document/saving-store'
import { reportFailure } from '@/foundation/page/failures'

/** Saves the open robot, and answers whether that worked. If not, the HTTP client has told why. */
export const saveRobot = (): Promise<boolean> =>
  useSavingStore()
    .saveProject()
    .then(
      () => true,
      (failure) => {
        reportFailure(failure)
        return false
      },
    )
