const PAUSE_MS = 1500

/**
 * Detects the second click of a double click: `isOver` returns false for 1.5 seconds after each call of
 * `start`. Uses `performance.now()`, because `Date.now()` changes if the user sets the computer's clock.
 */
export function createDoubleClickTimer(): { isOver: () => boolean; start: () => undefined } {
  let lastStart = -Infinity
  return {
    isOver: () => performance.now() - lastStart >= PAUSE_MS,
    start: () => void (lastStart = performance.now()),
  }
}

/**
 * Returns a click handler that ignores the second click of a double click. Disabling the button while
 * `action` is running isn't enough, because `action` may have finished before the second click.
 */
export function ignoreSecondClick<Args extends unknown[], Result>(
  action: (...args: Args) => Result,
): (...args: Args) => Result | undefined {
  const pause = createDoubleClickTimer()
  return (...args: Args): Result | undefined => {
    if (!pause.isOver()) return undefined
    pause.start()
    return action(...args)
  }
}
