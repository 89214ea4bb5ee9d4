import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, readlinkSync, realpathSync } from 'node:fs'
import { dirname } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { attempt, noop, range } from 'es-toolkit'
import type { Request } from 'playwright'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { ENGINE_MODULE } from '../common/engine-events.ts'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import type { SavedNode } from '../sandbox/engine/state/saved-flow.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { editorOf } from './editor-page.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'
import { waitUntil } from './wait-until.ts'

const ROUNDS = Number(process.env.QUORVIX_KILL_ROUNDS ?? 3)
const SEED = 'kill it'
/** The editor ignores a second press of the save shortcut within this time. */
const REPEAT_GUARD_MS = 1500

/**
 * Returns a pseudo-random number between 0 and 1. The same text always gives the same number, so that a
 * failed round can be repeated.
 */
const pseudoRandom = (text: string) =>
  createHash('sha256').update(`${SEED} ${text}`).digest().readUInt32BE() / 2 ** 32

const victims = ['engine', 'main process', 'engine and main process'] as const
const rounds = range(ROUNDS).map((index) => ({
  round: index + 1,
  victim: victims[index % victims.length]!,
  /**
   * When to kill the process, as a fraction of the time that saving usually takes. With a value above 1, the
   * process is killed shortly after the end of the save.
   */
  moment: 1.25 * pseudoRandom(`moment ${index}`),
}))

/**
 * The actions of the flow before the first edit. There are so many that saving takes some time. Each edit
 * deletes the first action.
 */
const wholeFlow = range(300 + 2 * ROUNDS).map((line) => print(`Line ${line}.`))

let repeatGuard = Promise.resolve()
let client: SignedInClient
let robot: { robotId: string; processId: string }

/**
 * Returns the running programs of this client. Other tests run clients at the same time, so recognise the
 * programs by their working directory.
 */
function ownProcesses() {
  const folder = `${realpathSync(dirname(client.installed.work))}/`
  return readdirSync('/proc').flatMap((pid) => {
    const [, workingFolder] = attempt(() => readlinkSync(`/proc/${pid}/cwd`))
    const [, command] = attempt(() => readFileSync(`/proc/${pid}/cmdline`, 'utf8'))
    return command && `${workingFolder}/`.startsWith(folder) ? [{ pid: Number(pid), command }] : []
  })
}

const waitUntilAllHaveEnded = () => vi.waitFor(() => expect(ownProcesses()).toEqual([]))

function pidsOf(victim: string): number[] {
  const marks = { engine: ENGINE_MODULE, 'main process': 'desktop.cjs' }
  return Object.entries(marks)
    .filter(([name]) => victim.includes(name))
    .flatMap(([, mark]) => ownProcesses().filter(({ command }) => command.includes(mark)))
    .map(({ pid }) => pid)
}

/**
 * Returns how many of the edits were saved. Fails if the stored flow is damaged, that is, if it differs from
 * every state that the flow had in the editor.
 */
async function storedEdits(): Promise<number> {
  const json = await client.service.post<string>('/api/robot/process/process-json', robot)
  const nodes: SavedNode[] = JSON.parse(json)
  const edits = wholeFlow.length - nodes.length
  const summarize = (flow: SavedNode[]) =>
    flow.map(({ id, inputList }) => `${id} ${JSON.stringify(inputList).match(/Line \d+/)}`)
  expect(summarize(nodes)).toEqual(summarize(wholeFlow.slice(edits)))
  return edits
}

const firstRow = (edits: number) => editorOf(client.page).rows.first().getByText(`Line ${edits}.`)
const mainTab = () => editorOf(client.page).tab('Main process')
const isSaveRequest = (request: Request) =>
  request.method() === 'POST' && request.url().includes('/process/save')

async function edit(editsSoFar: number): Promise<void> {
  await firstRow(editsSoFar).waitFor()
  await editorOf(client.page)
    .rows.first()
    .click({ position: { x: 20, y: 12 } })
  await client.page.keyboard.press('Delete')
  await mainTab().filter({ hasText: '*' }).waitFor()
}

/**
 * Presses the save shortcut. `saved` resolves to the time at which the page displays the flow as saved, that
 * is, when the `*` disappears from its tab.
 */
async function beginSave() {
  await repeatGuard
  const watch = await mainTab().evaluateHandle((tab) => ({
    saved: new Promise<number>((resolve) => {
      const resolveIfSaved = () => tab.textContent.includes('*') || resolve(Date.now())
      new MutationObserver(resolveIfSaved).observe(tab, {
        subtree: true,
        childList: true,
        characterData: true,
      })
      resolveIfSaved()
    }),
  }))
  const saved = watch.evaluate((inPage) => inPage.saved)
  // `press` fails if the page is closed before the key is released. This error is ignored below.
  const pressed = client.page.keyboard.press('Control+s')
  repeatGuard = pressed.then(() => sleep(REPEAT_GUARD_MS), noop)
  return { start: Date.now(), saved }
}

/** Saves the flow, and returns how many milliseconds this took. */
async function save(): Promise<number> {
  const { start, saved } = await beginSave()
  return (await saved) - start
}

describe.runIf(process.platform === 'linux')('a process is killed during or right after a save', () => {
  beforeAll(async () => {
    client = await startSignedInClient()
    const { robotId, processId } = await storeRobot(client.service, 'Survivor', wholeFlow)
    robot = { robotId, processId }
    await editorOf(client.page).open(robotId)
  })

  afterAll(async () => {
    try {
      await client.installed.stop()
      await waitUntilAllHaveEnded()
    } finally {
      for (const { pid } of ownProcesses()) attempt(() => process.kill(pid, 'SIGKILL'))
      await client.remove()
    }
  })

  test.each(rounds)(
    'round $round: killing the $victim during or right after a save never damages the saved flow',
    async ({ victim, moment }) => {
      const before = await storedEdits()
      await edit(before)
      const saveLength = await save()

      await edit(before + 1)
      const pids = pidsOf(victim)
      expect(pids).toHaveLength(victim.split(' and ').length)
      const failed = client.page.waitForEvent('requestfailed', { predicate: isSaveRequest, timeout: 0 })
      const { saved } = await beginSave()
      // True if the page displays the flow as saved (the `*` disappears from its tab). False if the request
      // fails or the page is closed.
      const outcome = Promise.race([saved.then(() => true), failed.then(() => false)]).catch(() => false)
      await sleep(moment * saveLength)
      for (const pid of pids) process.kill(pid, 'SIGKILL')
      let wasShownAsSaved = await outcome

      if (victim === 'engine') {
        await waitUntil('the next engine', () => client.service.get('/scheduler/credential/list').catch(noop))
        wasShownAsSaved = !(await mainTab().innerText()).includes('*')
      } else {
        await waitUntilAllHaveEnded()
        await client.restart()
        await editorOf(client.page).open(robot.robotId)
      }
      const edits = await storedEdits()
      expect(wasShownAsSaved ? [2] : [1, 2]).toContain(edits - before)

      if (victim === 'engine') {
        // Only the engine was killed, so the editor is still open and still contains both edits.
        await save()
        expect(await storedEdits()).toBe(before + 2)
      } else {
        await firstRow(edits).waitFor()
      }
      expect(pidsOf('engine')).toHaveLength(1)
    },
  )
})
