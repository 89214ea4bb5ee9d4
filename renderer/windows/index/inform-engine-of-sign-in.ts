import { workOwner } from '@/account/work-owner'
import { taskNotify } from '@/api/engine/triggers'
import {
  endSchedulingModeOfOtherUsers,
  isInSchedulingMode,
  resumeSchedulingMode,
} from '@/app/scheduling-mode'
import { ignoreReportedFailure } from '@/foundation/page/failures'

/**
 * Ends scheduling mode if another user has started it. This is possible because scheduling mode continues
 * after the session has expired. Resolves to the id of the signed-in user, or to undefined if the client
 * isn't in scheduling mode or the user isn't known yet.
 */
async function checkSchedulingMode(): Promise<string | undefined> {
  if (!isInSchedulingMode()) return undefined
  await workOwner.find().catch(ignoreReportedFailure)
  const owner = workOwner.id()
  if (owner) await endSchedulingModeOfOtherUsers(owner)
  return owner
}

/**
 * Called when the workspace of the user was loaded or has changed. Continues scheduling mode if this user has
 * started it. `informEngineOfSignIn` can't do so if the user isn't known yet when the page opens.
 */
export async function continueSchedulingMode(): Promise<void> {
  const owner = await checkSchedulingMode()
  if (owner) await resumeSchedulingMode(owner)
}

/**
 * Informs the engine that a user has signed in, and continues scheduling mode. Each time the engine starts,
 * it needs this message before it starts any tasks or accepts tasks from the console.
 */
export async function informEngineOfSignIn(): Promise<void> {
  const owner = await checkSchedulingMode()
  await taskNotify({ event: 'login' })
  if (owner) await resumeSchedulingMode(owner)
}
