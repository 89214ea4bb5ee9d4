import { app } from 'electron'
import { ENGINE_COMMAND_VARIABLE } from '@common/engine-events'
import { pythonExe } from '../base/paths'

/**
 * Returns the program that runs the engine, with its first arguments. In development, an environment variable
 * can name another program than the Python in the work folder.
 */
export function getEngineCommand(): [program: string, ...args: string[]] {
  const override = app.isPackaged ? undefined : process.env[ENGINE_COMMAND_VARIABLE]
  return override ? JSON.parse(override) : [pythonExe]
}
