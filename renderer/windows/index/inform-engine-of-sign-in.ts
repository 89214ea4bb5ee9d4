import { workOwner } from '@/account/work-owner'
import { taskNotify } from '@/api/engine/triggers'
import {
  endSchedulingModeOfOtherUsers,
  isInSchedulingMode,
  resumeSchedulingMode,
} from '@/app/scheduling-mode'
import { rethrowUnlessReported } from '@/foundation/page/failures'

/**
 * Ends scheduling mode if it was started by another user, whose session has expired. Resolves to the id of
 * the current user, or to undefined if the client isn't in scheduling mode or the user isn't known yet.
 */
async function checkSchedulingMode(): Promise<string | undefined> {
  if (!isInSchedulingMode()) return undefined
  await workOwner.find().catch(rethrowUnlessReported)
  const owner = workOwner.id()
  if (owner) await endSchedulingModeOfOtherUsers(owner)
  return owner
}

/**
 * Continues scheduling mode if the current user has started it. Called when the user's workspace was loaded
 * or has changed, because the user may still be unknown when the page opens.
 */
export async function continueSchedulingMode(): Promise<void> {
  const owner = await checkSchedulingMode()
  if (owner) await resumeSchedulingMode(owner)
}

/**
 * Informs the engine that a user has signed in, and continues scheduling mode. After each start, the engine
 * waits for this message before it runs any tasks.
 */
export async function informEngineOfSignIn(): Promise<void> {
  const owner = await checkSchedulingMode()
  await taskNotify({ event: 'login' })
  if (owner) await resumeSchedulingMode(owner)
}
