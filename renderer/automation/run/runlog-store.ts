import type { RunEventData } from '@common/run-protocol'
import { defineStore } from 'pinia'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { toLogLine, type LogEntry, type RunLogLine } from './log-line'
import { noProgress, reduceRowProgress } from './row-progress'

const MAX_LINES = 10_000
const NO_LINES: RunLogLine[] = []
/**
 * New log lines are collected before they are displayed: until the robot has written nothing for
 * `QUIET_TIME_MS`, but no longer than `MAX_DELAY_MS`.
 */
const QUIET_TIME_MS = 300
const MAX_DELAY_MS = 1000

/**
 * The log of the last run in the editor. Several new lines are displayed together, so that a robot that
 * writes many lines doesn't slow down the page.
 */
export const useRunlogStore = defineStore('runlog', () => {
  const logList = shallowRef<RunLogLine[]>([])
  /** The id of the robot that has written the log. The editor may now show another robot. */
  const loggedRobotId = ref('')
  const progress = shallowRef(noProgress)
  const rowProgress = computed(() => progress.value.rows)

  let pending: RunLogLine[] = []
  let nextPosition = 0
  let firstPendingAt = 0
  let lastPendingAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function flushLog(): void {
    clearTimeout(timer)
    if (pending.length > 0) logList.value = logList.value.concat(pending).slice(-MAX_LINES)
    pending = []
  }

  // Displays the new log lines, or waits longer if the robot is still writing. Only one timer is used for
  // several lines, because restarting a timer takes longer than adding a line.
  function flushWhenDue(): void {
    const wait = Math.min(lastPendingAt + QUIET_TIME_MS, firstPendingAt + MAX_DELAY_MS) - performance.now()
    if (wait > 0) timer = setTimeout(flushWhenDue, wait)
    else flushLog()
  }

  function addLog(entry: LogEntry): void {
    if (entry.status === 'debug_start') return
    pending.push(toLogLine(entry, nextPosition++))
    if (logList.value.length === 0) return flushLog()
    lastPendingAt = performance.now()
    if (pending.length > 1) return
    firstPendingAt = lastPendingAt
    flushWhenDue()
  }

  function clearLogs(): void {
    clearTimeout(timer)
    pending = []
    nextPosition = 0
    logList.value = []
  }

  function beginLog(robotId: string): void {
    clearLogs()
    loggedRobotId.value = robotId
  }

  function ingestRunEvent(event: RunEventData, robotId: string, time = Date.now()): void {
    const { log_type: logType, status, atomic, process } = event
    progress.value = reduceRowProgress(
      progress.value,
      { recordId: robotId, logType, status, atomic, process },
      time,
    )
  }

  onScopeDispose(() => clearTimeout(timer))

  return {
    logList,
    getLinesOfRobot: (robotId: string) => (robotId === loggedRobotId.value ? logList.value : NO_LINES),
    rowProgress,
    addLog,
    flushLog,
    clearLogs,
    beginLog,
    clearLogsOfRobot: (robotId: string) => robotId === loggedRobotId.value && clearLogs(),
    ingestRunEvent,
    clearRowProgress: () => void (progress.value = noProgress),
  }
})
