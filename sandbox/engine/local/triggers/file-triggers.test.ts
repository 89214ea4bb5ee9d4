/*
 * Runs file triggers against folders on disk: a task is added through the engine's API, files are
 * changed, and the run records with the task's name are counted. Time passes only when `tickAfter`
 * moves the faked date and ticks the triggers, so no test waits for a countdown. The tests share
 * one engine and one clock, so each task needs its own name, which also names its folder.
 */
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const { tasks, taskRecords } = engine.wholeState
vi.useFakeTimers({ toFake: ['Date'] })
afterAll(() => vi.useRealTimers())

function tickAfter(seconds: number): void {
  vi.setSystemTime(Date.now() + seconds * 1000)
  engine.triggers.tick()
}

/**
 * Adds a task that watches a folder. The folder already contains the file `old.csv` and the subfolder `sub`.
 */
async function watch(name: string, settings: object) {
  const directory = join(engine.workFolder, name)
  const path = (file: string) => join(directory, file)
  mkdirSync(path('sub'), { recursive: true })
  // This file exists before the task does, so it belongs to the first listing of the folder and
  // doesn't count as a new file.
  writeFileSync(path('old.csv'), '')
  const taskJson = JSON.stringify({ directory, events: ['create'], files_or_type: ['.csv'], ...settings })
  const task = { name, taskType: 'file', taskJson, exceptional: 'stop', enable: 1, robotInfoList: [] }
  await engine.post('/api/robot/triggerTask/insert', task)
  await engine.post('/trigger/task/notify', { event: 'login' })
  return { path, starts: () => taskRecords.where(({ taskName }) => taskName === name).length }
}

/**
 * Takes `path` as a parameter because the folder is only known once `watch` has created it.
 */
type Change = (path: (file: string) => string) => void
const write =
  (file: string): Change =>
  (path) =>
    writeFileSync(path(file), 'more')
const rename: Change = (path) => renameSync(path('old.csv'), path('new.csv'))

// Each row holds the title, the settings that replace the defaults in `watch`, the change, and the
// expected number of starts. The title also becomes the folder name, so it must be valid as one.
test.each<[string, object, Change, number]>([
  ['a new file starts the task', {}, write('NEW.CSV'), 1],
  ['a new file of another type does not start the task', {}, write('newcsv'), 0],
  [
    'a new file starts the task if the selected type has no dot',
    { files_or_type: ['Csv'] },
    write('new.csv'),
    1,
  ],
  [
    'a new file starts the task if the name matches a pattern with wildcards',
    { files_or_type: ['.pdf', ' order-?.*'] },
    write('order-1.txt'),
    1,
  ],
  ['a new file in an ignored subfolder does not start the task', {}, write('sub/new.csv'), 0],
  ['a new file in a watched subfolder starts the task', { relative_sub_path: true }, write('sub/new.csv'), 1],
  ['a changed file does not start a task for new files', {}, write('old.csv'), 0],
  ['a changed file starts a task for changed files', { events: ['update'] }, write('old.csv'), 1],
  [
    'a renamed file does not start a task for new and deleted files',
    { events: ['create', 'delete'] },
    rename,
    0,
  ],
  ['a renamed file starts a task for renamed files', { events: ['rename'] }, rename, 1],
  [
    'a deleted file starts a task for deleted files',
    { events: ['delete'] },
    (path) => rmSync(path('old.csv')),
    1,
  ],
])(
  'a task that watches a folder starts only after the selected kinds of changes: %s',
  async (name, settings, change, count) => {
    const { path, starts } = await watch(name, settings)
    change(path)
    // This tick notices the change and sets the start to 5 seconds later. The next tick falls
    // exactly on that time, which is enough to start the task. The last one would reveal a second
    // start.
    tickAfter(1)
    expect(starts()).toBe(0)
    tickAfter(5)
    tickAfter(10)
    expect(starts()).toBe(count)
  },
)

test('if the user cancels the start of a task, the next file change still starts the task', async () => {
  const { path, starts } = await watch('stopped', {})
  const task_id = tasks.find(({ name }) => name === 'stopped')?.id
  write('first.csv')(path)
  tickAfter(1)
  expect(engine.events.at(-1)).toEqual({
    type: 'crontab',
    msg: { task_name: 'stopped', task_id, count_down: 5 },
  })
  await engine.post('/scheduler/crontab/cancel', { task_id })
  tickAfter(5)
  expect(starts()).toBe(0)
  // The listing already contains `first.csv`, so only another change can begin a new countdown
  // after the cancellation.
  write('second.csv')(path)
  tickAfter(1)
  tickAfter(5)
  expect(starts()).toBe(1)
})

test('if a file changes while no user is signed in, the task starts after the next sign-in', async () => {
  const { path, starts } = await watch('unattended', {})
  await engine.post('/trigger/task/notify', { event: 'exit' })
  write('new.csv')(path)
  tickAfter(1)
  tickAfter(5)
  expect(starts()).toBe(0)
  // No file changes after this sign-in, so the start counted below stems from `new.csv`.
  await engine.post('/trigger/task/notify', { event: 'login' })
  tickAfter(5)
  expect(starts()).toBe(1)
})
