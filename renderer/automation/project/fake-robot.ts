/*
 * Opens a robot against an in-memory server, so that tests can drive the real stores. Flows and
 * modules live in one map, which the fake save requests write and the load requests read, so a
 * test sees in it what the editor has saved. Each call sets up its own Pinia, records toasts
 * instead of showing them, and registers its own cleanup for the end of the test. It has to be
 * called while a test is running, and it resolves once the first flow has loaded.
 */
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { cleanup } from 'vitest-browser-vue'
import { installFakeServer } from '@/account/fake-service'
import { workOwner } from '@/account/work-owner'
import type { AtomDefinition, FormValue } from '@/api/console/atoms'
import { blockMarkers } from '@/automation/flow/blocks'
import type { SavedNode } from '@/automation/flow/flow-node'
import { newNodeId } from '@/automation/flow/names'
import { message } from '@/foundation/page/feedback'
import { setUnsavedWorkOwner } from '@/foundation/page/stored-unsaved-work'
import { useFlowStore } from './document/flow-store'
import { closeProject, openProject } from './document/open-project'
import { MAIN_PROCESS_NAME } from '@/app/translate-main-process-name'
import { useProcessStore } from './document/process-store'

export type RequestFields = Record<string, string>

/**
 * Block markers get a bare definition without inputs. 'Common.print' also has a required field,
 * 'more', whose condition holds only while 'text' equals 'more', so tests can cover fields that
 * depend on others.
 */
const atomDefinitions: AtomDefinition[] = [
  ...[...blockMarkers.keys()].map((key) => ({ key, version: 1, title: key })),
  {
    key: 'Script.process',
    version: 1,
    title: 'Call',
    inputList: [{ key: 'text', formType: { type: 'SELECT', params: { filters: ['Process'] } } }],
  },
  {
    key: 'Common.print',
    version: 1,
    title: 'Print',
    inputList: [
      { key: 'text', formType: { type: 'INPUT' } },
      {
        key: 'more',
        title: 'More',
        required: true,
        dynamics: [{ key: '$this.more.show', expression: "return $this.text.value == 'more'" }],
      },
    ],
    outputList: [{ key: 'res', types: 'Str', formType: { type: 'RESULT' } }],
  },
]

/**
 * Creates an action for tests. `atomKey` is the kind of the action, such as `Common.print`. For `Code.If`,
 * "If" is enough.
 */
export function createNode(atomKey = 'Common.print', text: FormValue = ''): SavedNode {
  // "If" becomes the key "Code.If", whereas "Common.print" has a dot and is kept. The alias stays
  // as the caller wrote it.
  const key = atomKey.includes('.') ? atomKey : `Code.${atomKey}`
  return { key, version: 1, id: newNodeId(key), alias: atomKey, inputList: [{ key: 'text', value: text }] }
}

/**
 * Opens a robot for tests. `content` contains the stored flows and Python modules by id: "main" is the main
 * flow, and ids of Python modules begin with "py". `additionalAnswers` contains more responses of the fake
 * server, by path. The test can change the returned `answers` at any time.
 */
export async function openFakeRobot(
  content: Record<string, SavedNode[] | string>,
  additionalAnswers: Record<string, unknown> = {},
) {
  // Text is stored as it is and node lists as JSON, the form in which the save request delivers
  // flows too.
  const stored = new Map(
    Object.entries(content).map(([id, held]) => [id, typeof held === 'string' ? held : JSON.stringify(held)]),
  )
  const answers: Record<string, unknown> = {
    '/api/robot/module/processModuleList': Object.keys(content).map((id) => ({
      resourceId: id,
      name: id === 'main' ? MAIN_PROCESS_NAME : id,
      resourceCategory: id.startsWith('py') ? 'module' : 'process',
    })),
    '/api/robot/process/process-json': ({ processId = '' }: RequestFields) => stored.get(processId),
    '/api/robot/process/save': ({ processId = '', processJson = '' }: RequestFields) =>
      void stored.set(processId, processJson),
    '/api/robot/module/open': ({ moduleId = '' }: RequestFields) => ({ moduleContent: stored.get(moduleId) }),
    '/api/robot/module/save': ({ moduleId = '', moduleContent = '' }: RequestFields) =>
      Boolean(stored.set(moduleId, moduleContent)),
    '/api/robot/atom-new/tree': '{}',
    '/scheduler/window/auto_start/check': { autostart: false },
    '/api/robot/atom-new/list': ({ keys }: { keys: string[] }) =>
      atomDefinitions
        .filter(({ key }) => keys.includes(key))
        .map((atom) => ({ atomContent: JSON.stringify(atom) })),
  }
  // Copied before the additional answers are merged in, so a test can put a default answer back
  // after overriding it.
  const usual = { ...answers }
  // Object.assign changes and returns `answers` itself, so the server gets the same object that
  // the test receives.
  const asked = installFakeServer(Object.assign(answers, additionalAnswers))

  const toasts: unknown[] = []
  for (const kind of ['success', 'warning', 'error'] as const) {
    vi.spyOn(message, kind).mockImplementation(vi.fn().mockImplementation((text) => toasts.push(text)))
  }

  // Local storage outlasts a single test, so entries left by an earlier one would otherwise leak
  // into this robot.
  localStorage.removeItem('clipBoardData')
  localStorage.removeItem('process_open_keys')
  // Has to come before the first use of a store below, which would otherwise not belong to this
  // test's Pinia.
  const pinia = setActivePinia(createPinia())
  onTestFinished(() => {
    // Unmount all Vue components before the robot is closed. Otherwise, they would be rendered again without
    // their stores.
    cleanup()
    // Closed while the Pinia instance still exists; disposing of it comes afterwards.
    closeProject()
    disposePinia(pinia)
    vi.restoreAllMocks()
    // Restoring mocks doesn't end fake timers, so a test that has turned them on is covered here.
    vi.useRealTimers()
  })
  setUnsavedWorkOwner(workOwner)
  const process = useProcessStore()
  // Polls every 5 ms and fails after 20 seconds. It also counts as loaded when no process is
  // active.
  const untilLoaded = () =>
    vi.waitUntil(() => !process.activeProcess?.isLoading, { interval: 5, timeout: 20_000 })
  await openProject({ id: 'robot', name: 'Robot', version: 0 })
  await untilLoaded()

  return {
    process,
    flow: useFlowStore(),
    stored,
    answers,
    usual,
    asked,
    toasts,
    // Reads what the server holds, not the flow store, so unsaved edits don't show up here.
    storedNodes: (id = 'main'): SavedNode[] => JSON.parse(stored.get(id) ?? ''),
    async show(id: string) {
      process.openProcess(id)
      await untilLoaded()
    },
  }
}
