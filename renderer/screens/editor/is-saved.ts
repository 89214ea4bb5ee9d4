import { useSavingStore } from '@/automation/project/document/saving-store'

/** Saves the open robot, for what may go on only after that. Why it failed, the HTTP client has told. */
export const isSaved = (): Promise<boolean> =>
  useSavingStore()
    .saveProject()
    .then(
      () => true,
      () => false,
    )
