import { once } from 'node:events'
import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { SAMPLE_ROBOT_ID } from '../../samples/sample-workspace'
import { startTestEngine } from '../../test-engine'

const engine = await startTestEngine()
const project = { project_id: SAMPLE_ROBOT_ID }

interface Frame {
  channel: string
  data?: { status: string; line?: number }
}

const run = (request = {}) =>
  engine.post<{ addr: string }>('/scheduler/executor/run', { ...project, ...request })
const isRunning = async () =>
  (await engine.post<{ running: boolean }>('/scheduler/executor/status', {})).running

function follow(address: string) {
  const socket = new WebSocket(address)
  const frames: Frame[] = []
  socket.on('message', (text) => frames.push(JSON.parse(String(text))))
  return { socket, frames }
}

test('a run greets, reports each of its atoms and ends, also for a page that comes late', async () => {
  const { addr } = await run({ line: 2, end_line: 3 })
  expect(await isRunning()).toBe(true)
  await expect(run()).rejects.toThrow('已有应用正在运行')
  await vi.waitFor(async () => expect(await isRunning()).toBe(false))

  const { socket, frames } = follow(addr)
  await once(socket, 'open')
  socket.send('{"channel":"ping"}')
  await vi.waitFor(() => expect(frames.at(-1)).toEqual({ channel: 'pong' }))
  expect(frames.map(({ data }) => [data?.status, data?.line])).toEqual([
    ['task_start', undefined],
    ['init', undefined],
    ['start', 2],
    ['res', 2],
    ['start', 3],
    ['res', 3],
    ['task_end', undefined],
    [undefined, undefined],
  ])
  await vi.waitFor(() => expect(engine.events.map(({ type }) => type)).toEqual(['executor_end']))

  const again = follow(addr)
  await vi.waitFor(() => expect(again.frames).toMatchObject([{ channel: 'exit' }]))
})

test('a stopped run ends for its followers, and only once', async () => {
  const { addr } = await run()
  const { socket, frames } = follow(addr)
  await once(socket, 'message')
  await engine.post('/scheduler/executor/stop', project)
  await vi.waitFor(() => expect(frames.at(-1)?.channel).toBe('exit'))
  await expect(engine.post('/scheduler/executor/stop', project)).rejects.toThrow('任务已结束')
  expect(await isRunning()).toBe(false)
})

test('the end of a run is not told while the next one is under way', async () => {
  const ends = () => engine.events.filter(({ type }) => type === 'executor_end').length
  await run()
  const before = ends()
  await vi.waitFor(async () => expect(await isRunning()).toBe(false), { interval: 5 })
  await run()
  await vi.waitFor(async () => expect(await isRunning()).toBe(false), { interval: 5 })
  expect(ends()).toBe(before)
  await vi.waitFor(() => expect(ends()).toBe(before + 1))
})

test('a scheduling terminal tells whether it is busy', async () => {
  await engine.post('/scheduler/terminal/start', { start_watch: false })
  await run()
  await engine.post('/scheduler/executor/stop_list', {})
  await vi.waitFor(() => {
    const states = engine.events.filter(({ type }) => type === 'terminal_status').map(({ msg }) => msg)
    expect(states).toEqual([{ type: 'busy' }, { type: 'idle' }])
  })
  await engine.post('/scheduler/terminal/end', {})
})
