import type { RunEventData } from '@common/run-protocol'
import { defineStore } from 'pinia'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { toLogLine, type LogEntry, type RunLogLine } from './log-line'
import { noProgress, reduceRowProgress } from './row-progress'

const MOST_LINES = 10_000
const NO_LINES: RunLogLine[] = []
/** New lines are shown once the robot has been quiet for so long, or the oldest has waited for so long. */
const QUIET_TIME = 300
const LONGEST_WAIT = 1000

/** The log of the editor's run, filled in batches so that a chatty robot can't flood the page. */
export const useRunlogStore = defineStore('runlog', () => {
  const logList = shallowRef<RunLogLine[]>([])
  /** The robot whose log it is: the run goes on while its user opens another one. */
  const robotId = ref('')
  const progress = shallowRef(noProgress)
  const rowProgress = computed(() => progress.value.rows)

  let pending: RunLogLine[] = []
  let nextPosition = 0
  let firstPendingAt = 0
  let lastPendingAt = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function flushLog(): void {
    clearTimeout(timer)
    if (pending.length > 0) logList.value = logList.value.concat(pending).slice(-MOST_LINES)
    pending = []
  }

  // One timer for a batch: setting one for each line would cost more than the line itself.
  function flushWhenDue(): void {
    const wait = Math.min(lastPendingAt + QUIET_TIME, firstPendingAt + LONGEST_WAIT) - performance.now()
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

  function beginLog(robot: string): void {
    clearLogs()
    robotId.value = robot
  }

  function ingestRunEvent(event: RunEventData, recordId: string, time = Date.now()): void {
    const { log_type: logType, status, atomic, process } = event
    progress.value = reduceRowProgress(progress.value, { recordId, logType, status, atomic, process }, time)
  }

  onScopeDispose(() => clearTimeout(timer))

  return {
    logList,
    linesOf: (robot: string) => (robot === robotId.value ? logList.value : NO_LINES),
    rowProgress,
    addLog,
    flushLog,
    clearLogs,
    beginLog,
    clearLogsOf: (robot: string) => robot === robotId.value && clearLogs(),
    ingestRunEvent,
    clearRowProgress: () => void (progress.value = noProgress),
  }
})
