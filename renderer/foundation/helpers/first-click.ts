const PAUSE_MS = 1500

/** Tells the second click of a double click. The computer's clock may be set back meanwhile, this one never is. */
export function createClickPause() {
  let lastAt = -Infinity
  return {
    isOver: () => performance.now() - lastAt >= PAUSE_MS,
    start: () => void (lastAt = performance.now()),
  }
}

/** For a button whose answer may come between the two clicks of a double click. */
export function onFirstClick<Args extends unknown[], Answer>(action: (...args: Args) => Answer) {
  const pause = createClickPause()
  return (...args: Args): Answer | undefined => {
    if (!pause.isOver()) return undefined
    pause.start()
    return action(...args)
  }
}
