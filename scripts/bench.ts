import type { Benchmark, Budget } from './bench/row.ts'
import { buildChanged } from './build.ts'

// Not after the rows: they load Vue's compiler as it is for development, and it would make other pages.
await buildChanged()

/** Whatever these files export is a row. */
const files: Record<string, Benchmark | Budget>[] = [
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

const word = process.argv.slice(2).join(' ').toLowerCase()
const all = files.flatMap((file) => Object.values(file))
const chosen = all.filter(({ name }) => name.toLowerCase().includes(word))
if (chosen.length === 0) {
  console.error(`No row's name holds "${word}". There are:\n${all.map(({ name }) => `  ${name}`).join('\n')}`)
  process.exit(1)
}

const times = []
const sizes = []
let hasBrokenRow = false
for (const row of chosen) {
  console.log(`Measuring: ${row.name}`)
  try {
    if ('baseline' in row) times.push(await run(row))
    else sizes.push(await weigh(row))
  } catch (error) {
    // The other rows' numbers are still worth having.
    console.error(error)
    hasBrokenRow = true
  }
}
for (const table of [times, sizes]) if (table.length > 0) console.table(table)
process.exit(!hasBrokenRow && [...times, ...sizes].every(({ ok }) => ok) ? 0 : 1)
