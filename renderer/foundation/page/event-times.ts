/**
 * Vue passes over a listener that is younger than the event, and has both times from the computer's clock. Once that
 * has been set back, most buttons would be dead until the former time is reached again. Loading this module is all
 * there is to do.
 */
const TOLERANCE_MS = 1000

let lastTime = Date.now()
let lastAt = performance.now()
let formerTime = 0

function afterAllListeners(time: number): number {
  const at = performance.now()
  const expectedTime = lastTime + at - lastAt
  if (time < expectedTime - TOLERANCE_MS) formerTime = Math.max(formerTime, expectedTime)
  lastTime = time
  lastAt = at
  return time > formerTime ? time : formerTime + 1
}

Object.defineProperty(Event.prototype, '_vts', {
  set(this: Event, time: number) {
    Object.defineProperty(this, '_vts', { value: afterAllListeners(time) })
  },
})
