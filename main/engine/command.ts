import { app } from 'electron'
import { ENGINE_COMMAND_VARIABLE } from '@common/engine-events'
import { pythonExe } from '../base/paths'

/** The program that runs the engine, and its first arguments. An installed client knows only its own. */
export function engineCommand(): [program: string, ...args: string[]] {
  const given = app.isPackaged ? undefined : process.env[ENGINE_COMMAND_VARIABLE]
  return given ? JSON.parse(given) : [pythonExe]
}
