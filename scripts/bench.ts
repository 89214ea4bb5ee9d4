import { buildChanged } from './build.ts'
import { httpClient } from './bench/http-client.ts'
import { mainWindow, mainWindowScripts } from './bench/main-window.ts'
import { pagedList } from './bench/paged-list.ts'
import { shellStart } from './bench/shell-start.ts'
import { signInForm, signInScripts } from './bench/sign-in.ts'
import { socketClient } from './bench/socket-client.ts'

/** Two ways to do something comparable on this machine, in milliseconds; their ratio holds on any other. */
export interface Benchmark {
  name: string
  /** The highest ratio that users don't notice. */
  limit: number
  measure: () => Promise<number>
  baseline: () => Promise<number>
}

/** What may grow up to a limit, in kilobytes; the same on every machine. */
export interface Budget {
  name: string
  limit: number
  measure: () => Promise<number>
}

const benchmarks: Benchmark[] = [shellStart, signInForm, mainWindow, pagedList, httpClient, socketClient]
const budgets: Budget[] = [signInScripts, mainWindowScripts]

const ROUNDS = 7

function median(numbers: number[]): number {
  return numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? NaN
}

async function run({ name, limit, measure, baseline }: Benchmark) {
  const measured: number[] = []
  const compared: number[] = []
  // By turns, so that what else goes on here slows both.
  for (let round = 0; round < ROUNDS; round++) {
    compared.push(await baseline())
    measured.push(await measure())
  }
  const ratio = median(measured) / median(compared)
  return {
    name,
    'time (ms)': Math.round(median(measured)),
    'compared (ms)': Math.round(median(compared)),
    ratio: Number(ratio.toFixed(2)),
    limit,
    ok: ratio <= limit,
  }
}

async function weigh({ name, limit, measure }: Budget) {
  const size = await measure()
  return { name, 'size (KB)': Math.round(size), limit, ok: size <= limit }
}

await buildChanged()
const rows = []
for (const benchmark of benchmarks) rows.push(await run(benchmark))
console.table(rows)
const sizes = []
for (const budget of budgets) sizes.push(await weigh(budget))
console.table(sizes)
process.exit([...rows, ...sizes].every(({ ok }) => ok) ? 0 : 1)
