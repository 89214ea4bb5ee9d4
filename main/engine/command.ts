import { app } from 'electron'
import { ENGINE_COMMAND_VARIABLE } from '@common/engine-events'
import { pythonExe } from '../base/paths'

/**
 * Returns the command that starts the engine. Usually, this is the Python program in the work folder. In
 * development, an environment variable can contain another command.
 */
export function getEngineCommand(): [program: string, ...args: string[]] {
  const override = app.isPackaged ? undefined : process.env[ENGINE_COMMAND_VARIABLE]
  return override ? JSON.parse(override) : [pythonExe]
}
