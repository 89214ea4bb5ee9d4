import { workOwner } from '@/account/work-owner'
import { taskNotify } from '@/api/engine/triggers'
import { endSchedulingModeOfOthers, isInSchedulingMode, resumeSchedulingMode } from '@/app/scheduling-mode'
import { ignoreTold } from '@/foundation/page/failures'

/** Scheduling mode outlives the session, and somebody else may have signed in since. Answers who it is then. */
async function checkSchedulingMode(): Promise<string | undefined> {
  if (!isInSchedulingMode()) return undefined
  await workOwner.find().catch(ignoreTold)
  const owner = workOwner.id()
  if (owner) await endSchedulingModeOfOthers(owner)
  return owner
}

/** For when it shows who has signed in, which may not have been known at first. */
export async function followSchedulingMode(): Promise<void> {
  const owner = await checkSchedulingMode()
  if (owner) await resumeSchedulingMode(owner)
}

/** Every engine has to hear it: until then it starts no task, and takes none from the console. */
export async function announceUser(): Promise<void> {
  const owner = await checkSchedulingMode()
  await taskNotify({ event: 'login' })
  if (owner) await resumeSchedulingMode(owner)
}
