import type { Benchmark, SizeLimit } from './bench/benchmark.ts'
import { buildChangedBundles } from './build.ts'

// Build the client before importing the benchmarks. They load the development version of Vue's compiler, and
// the build would then use this version too.
await buildChangedBundles()

/** The files with the benchmarks. Each export of these files is a benchmark. */
const files: Record<string, Benchmark | SizeLimit>[] = [
  await import('./bench/shell-start.ts'),
  await import('./bench/sign-in.ts'),
  await import('./bench/main-window.ts'),
  await import('./bench/user-form.ts'),
  await import('./bench/chat-answer.ts'),
  await import('./bench/long-flow.ts'),
  await import('./bench/atom-form.ts'),
  await import('./bench/code-editor.ts'),
  await import('./bench/data-table.ts'),
  await import('./bench/paged-list.ts'),
  await import('./bench/http-client.ts'),
  await import('./bench/socket-client.ts'),
  await import('./bench/run-log.ts'),
  await import('./bench/stored-log.ts'),
  await import('./bench/batch-preview.ts'),
  await import('./bench/used-where.ts'),
]

const ROUNDS = 7

function median(numbers: number[]): number {
  return numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? NaN
}

async function compareTimes({ name, limit, measure, baseline }: Benchmark) {
  const measuredTimes: number[] = []
  const baselineTimes: number[] = []
  // Measure the client and the baseline alternately, so that other programs on this computer slow down both
  // equally.
  for (let round = 0; round < ROUNDS; round++) {
    baselineTimes.push(await baseline())
    measuredTimes.push(await measure())
  }
  const ratio = median(measuredTimes) / median(baselineTimes)
  return {
    name,
    'time (ms)': Math.round(median(measuredTimes)),
    'compared (ms)': Math.round(median(baselineTimes)),
    ratio: Number(ratio.toFixed(2)),
    limit,
    ok: ratio <= limit,
  }
}

async function checkSize({ name, limit, measure }: SizeLimit) {
  const size = await measure()
  return { name, 'size (KB)': Math.round(size), limit, ok: size <= limit }
}

const nameFilter = process.argv.slice(2).join(' ').toLowerCase()
const all = files.flatMap((file) => Object.values(file))
const chosen = all.filter(({ name }) => name.toLowerCase().includes(nameFilter))
if (chosen.length === 0) {
  console.error(
    `No row's name holds "${nameFilter}". There are:\n${all.map(({ name }) => `  ${name}`).join('\n')}`,
  )
  process.exit(1)
}

const times = []
const sizes = []
let hasBrokenRow = false
for (const row of chosen) {
  console.log(`Measuring: ${row.name}`)
  try {
    if ('baseline' in row) times.push(await compareTimes(row))
    else sizes.push(await checkSize(row))
  } catch (error) {
    // Continue with the other benchmarks, because their results are still useful.
    console.error(error)
    hasBrokenRow = true
  }
}
for (const table of [times, sizes]) if (table.length > 0) console.table(table)
process.exit(!hasBrokenRow && [...times, ...sizes].every(({ ok }) => ok) ? 0 : 1)
