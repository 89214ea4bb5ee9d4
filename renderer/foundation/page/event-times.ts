/**
 * Importing this module keeps buttons working after the computer's clock was set back. Vue ignores an event
 * that seems older than its listener, and takes both times from that clock. After a change of the clock, most
 * buttons would therefore do nothing until the old time is reached again.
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
