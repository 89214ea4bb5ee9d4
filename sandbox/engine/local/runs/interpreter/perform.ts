import { type Bilingual, t } from '../../../base/language'
import type { Step } from './step'
import { StepFailure } from './step-failure'

type Action = (step: Step) => unknown

const translate = ({ host }: Step, text: Bilingual) => text[host.language]

/**
 * Executes an action of a flow. If it fails, tries again or skips the error, depending on the user's settings
 * for this action. Returns false if an error was skipped.
 */
async function tryAtom(step: Step, act: Action): Promise<boolean> {
  const onError = step.stored('__skip_err__')
  const retries = onError === 'retry' ? await step.number('__retry_time__', 0) : 0
  const name = step.scope.place.atomic
  for (let tries = 1; ; tries++) {
    try {
      await act(step)
      return true
    } catch (error) {
      await step.host.pauseIfNeeded()
      const { message } = StepFailure.at({}, error, step.host.language)
      if (onError === 'skip') {
        step.warn(translate(step, t(`已跳过“${name}”：${message}`, `Skipped "${name}": ${message}`)), 'skip')
        return false
      }
      if (tries > retries) throw error
      const text = t(`第 ${tries} 次重试“${name}”：${message}`, `Retry ${tries} of "${name}": ${message}`)
      step.warn(translate(step, text), 'retry')
      await step.wait('__retry_interval__')
    }
  }
}

/**
 * Executes an action of a flow with the settings that all actions have, such as a delay before the action, or
 * the number of retries after an error.
 */
export async function perform(step: Step, act: Action): Promise<void> {
  await step.wait('__delay_before__')
  if (!(await tryAtom(step, act))) return
  const name = step.scope.place.atomic
  if (step.results.length) step.log(step.results.join(', '))
  if (!step.hasLogged) step.log(translate(step, t(`已完成：${name}`, `Done: ${name}`)))
  await step.wait('__delay_after__')
}
