import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** Each of these commands uses one processor core for a minute or more, so they run in parallel. */
const checks = ['typecheck', 'lint', 'format:check']

async function passes(check) {
  const child = spawn('npm', ['run', '--silent', check], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  const [code] = await once(child, 'exit')
  if (code !== 0) console.error(`"npm run ${check}" has failed.`)
  return code === 0
}

const results = await Promise.all(checks.map(passes))
process.exitCode = results.every(Boolean) ? 0 : 1
