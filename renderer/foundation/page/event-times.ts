/**
 * Import this file to keep buttons working after the computer's clock was set back. Vue compares the time of
 * a click with the time at which the click handler was added, and ignores clicks that seem to be older. After
 * the clock was set back, this would apply to most clicks.
 */
const TOLERANCE_MS = 1000

let lastTime = Date.now()
let lastUptime = performance.now()
let timeBeforeSetBack = 0

function correctEventTime(time: number): number {
  const uptime = performance.now()
  const expectedTime = lastTime + uptime - lastUptime
  if (time < expectedTime - TOLERANCE_MS) timeBeforeSetBack = Math.max(timeBeforeSetBack, expectedTime)
  lastTime = time
  lastUptime = uptime
  return time > timeBeforeSetBack ? time : timeBeforeSetBack + 1
}

Object.defineProperty(Event.prototype, '_vts', {
  set(this: Event, time: number) {
    Object.defineProperty(this, '_vts', { value: correctEventTime(time) })
  },
})
