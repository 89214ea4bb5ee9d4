import { Failure } from '../../../base/failure'
import type { Language } from '../../../base/language'
import { PythonError } from '../python'
import type { Place } from './host'

/**
 * An error of a run. `place` is the action that has failed. `trace` lists this action and the actions that
 * have called its sub-flow.
 */
export class StepFailure extends Error {
  private constructor(
    reason: string,
    readonly place: Place,
    readonly trace: string[],
  ) {
    super(reason)
  }

  /**
   * Converts an error to a StepFailure at the action `place`. If the error already is a StepFailure, it comes
   * from a sub-flow that this action has called. In this case, the action is only added to `trace`.
   */
  static at(place: Place, error: unknown, language: Language): StepFailure {
    const failure =
      error instanceof StepFailure ? error : new StepFailure(reasonOf(error, language), place, [])
    if (error instanceof PythonError) failure.trace.push(error.traceback)
    if (place.line) failure.trace.push(`${place.process}:${place.line} ${place.atomic}`)
    return failure
  }
}

function reasonOf(error: unknown, language: Language): string {
  if (error instanceof Failure) return typeof error.text === 'string' ? error.text : error.text[language]
  return error instanceof Error ? error.message : String(error)
}
