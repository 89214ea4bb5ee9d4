import { appendFileSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import type { RunEventData } from '../../../../common/run-protocol'
import { type Language, t } from '../../base/language'

const FLUSH_MS = 100
/**
 * Maximum length of a log, in characters. Without this limit, a robot in an endless loop would fill the disk.
 */
const LONGEST_LOG = 10_000_000
const CUT = t(
  '日志太长，此后只记录运行的结果',
  'The log is too long: from here on it only tells how the run ends',
)

/** The log file of a run. Each line of the file is a JSON object. */
export class RunLog {
  private length = 0
  private unwritten = ''
  private timer?: NodeJS.Timeout

  constructor(
    readonly file: string,
    private readonly language: Language,
  ) {}

  add(data: RunEventData): void {
    const isOutcome = data.log_type === 'flow' || data.error_traceback !== undefined
    const wasFull = this.length > LONGEST_LOG
    if (wasFull && !isOutcome) return
    this.append(data)
    if (wasFull || this.length <= LONGEST_LOG) return
    this.append({ log_type: 'flow', log_level: 'warning', msg_str: CUT[this.language] })
  }

  /** Writes the latest log lines to the file. If this fails, these lines are lost, but the run continues. */
  flush(): void {
    clearTimeout(this.timer)
    try {
      mkdirSync(dirname(this.file), { recursive: true })
      appendFileSync(this.file, this.unwritten)
    } catch (error) {
      console.error(`Lines of ${this.file} are lost. ${error}`)
    }
    this.unwritten = ''
  }

  private append(data: RunEventData): void {
    if (!this.unwritten) this.timer = setTimeout(() => this.flush(), FLUSH_MS)
    const line = `${JSON.stringify({ event_time: Date.now() / 1000, data })}\n`
    this.unwritten += line
    this.length += line.length
  }
}
