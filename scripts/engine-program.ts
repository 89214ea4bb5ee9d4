import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { ENGINE_COMMAND_VARIABLE } from '../common/engine-events.ts'
import { sandboxFolder } from './paths.ts'

const SCRIPT_START = '#!/bin/sh\n'

const sandboxEngine = [process.execPath, join(sandboxFolder, 'engine.mjs')]

const programIn = (workFolder: string) => join(workFolder, 'python_core/python.exe')

/**
 * Returns the environment variables that make the client start the sandbox engine during development. Returns
 * none if the work folder contains a real engine.
 */
export function getEngineEnvironment(workFolder: string): NodeJS.ProcessEnv {
  const program = programIn(workFolder)
  const isReal = existsSync(program) && !readFileSync(program, 'latin1').startsWith(SCRIPT_START)
  return isReal ? {} : { [ENGINE_COMMAND_VARIABLE]: JSON.stringify(sandboxEngine) }
}

/**
 * Installs a script that starts the sandbox engine instead of the real one. Tests of an installed client need
 * this script, because an installed client ignores the environment variable. The script doesn't work on
 * Windows.
 */
export function installSandboxEngine(workFolder: string): void {
  const program = programIn(workFolder)
  const quoted = sandboxEngine.map((part) => `'${part.replaceAll("'", `'\\''`)}'`)
  mkdirSync(dirname(program), { recursive: true })
  writeFileSync(program, `${SCRIPT_START}exec ${quoted.join(' ')} "$@"\n`, { mode: 0o755 })
}
