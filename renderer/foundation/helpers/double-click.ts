const PAUSE_MS = 1500

/**
 * Detects the second click of a double click: after a call of `start`, `isOver` returns false for 1.5
 * seconds. The time is measured with `performance.now()`, because the computer's clock may be set back in the
 * meantime.
 */
export function createDoubleClickTimer() {
  let lastStart = -Infinity
  return {
    isOver: () => performance.now() - lastStart >= PAUSE_MS,
    start: () => void (lastStart = performance.now()),
  }
}

/**
 * Wraps the click handler of a button so that a double click runs the handler only once. Disabling the button
 * while the handler runs isn't enough, because the handler may have finished before the second click.
 */
export function ignoreSecondClick<Args extends unknown[], Result>(action: (...args: Args) => Result) {
  const pause = createDoubleClickTimer()
  return (...args: Args): Result | undefined => {
    if (!pause.isOver()) return undefined
    pause.start()
    return action(...args)
  }
}
