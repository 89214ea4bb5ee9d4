import { taskNotify } from '@/api/engine/triggers'
import { resumeSchedulingMode } from '@/app/scheduling-mode'

/** Every engine has to hear it: until then it starts no task, and takes none from the console. */
export async function announceUser(): Promise<void> {
  await taskNotify({ event: 'login' })
  await resumeSchedulingMode()
}
