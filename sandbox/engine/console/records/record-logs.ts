import { existsSync, readFileSync } from 'node:fs'
import { isJSON } from 'es-toolkit'
import { getLogPath } from '../../state/run-files'
import type { ConsoleRequestGroup } from '../console-request-group'

export const recordLogRequests: ConsoleRequestGroup = ({ post }, { state: { robotRecords, runFolder } }) => {
  post('/api/robot/robot-record/log', (args) => {
    const file = getLogPath(runFolder, robotRecords.get(args.text('executeId')).id)
    const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : []
    // Leave out lines that aren't valid JSON. The last line is incomplete if the engine was killed while it
    // was writing the log.
    return `[${lines.filter((line) => isJSON(line)).join(',')}]`
  })
}
