import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sandboxFolder } from './layout.ts'

const SCRIPT_START = '#!/bin/sh\n'

/** Puts the sandbox engine where the shell starts its engine; a real one that stands there is left alone. */
export function placeSandboxEngine(workFolder: string): void {
  const folder = join(workFolder, 'python_core')
  const program = join(folder, 'python.exe')
  if (existsSync(program) && !readFileSync(program, 'latin1').startsWith(SCRIPT_START)) return
  const command = [process.execPath, join(sandboxFolder, 'engine.mjs')]
  const quoted = command.map((part) => `'${part.replaceAll("'", `'\\''`)}'`)
  mkdirSync(folder, { recursive: true })
  writeFileSync(program, `${SCRIPT_START}exec ${quoted.join(' ')} "$@"\n`, { mode: 0o755 })
}
