const MAX_STEPS = 51

/**
 * The undo history. Each step contains the complete state before an edit. This needs little memory, because
 * the states share all data that hasn't changed.
 */
export interface UndoHistory<State> {
  readonly history: readonly State[]
  readonly present: State
  readonly restoreStack: readonly State[]
}

export const createUndoHistory = <State>(present: State): UndoHistory<State> => ({
  history: [],
  present,
  restoreStack: [],
})

export const perform = <State>(
  { history, present }: UndoHistory<State>,
  next: State,
): UndoHistory<State> => ({
  history: [...history, present].slice(-MAX_STEPS),
  present: next,
  restoreStack: [],
})

/**
 * Applies a change to the current state and to all states in the undo history, so that the user can't undo
 * this change.
 */
export const changeAllStates = <State>(
  { history, present, restoreStack }: UndoHistory<State>,
  change: (state: State) => State,
): UndoHistory<State> => ({
  history: history.map(change),
  present: change(present),
  restoreStack: restoreStack.map(change),
})

export function undo<State>(steps: UndoHistory<State>): UndoHistory<State> {
  const { history, present, restoreStack } = steps
  const former = history.at(-1)
  if (former === undefined) return steps
  return { history: history.slice(0, -1), present: former, restoreStack: [...restoreStack, present] }
}

export function restore<State>(steps: UndoHistory<State>): UndoHistory<State> {
  const { history, present, restoreStack } = steps
  const undone = restoreStack.at(-1)
  if (undone === undefined) return steps
  return { history: [...history, present], present: undone, restoreStack: restoreStack.slice(0, -1) }
}
