/*
 * Renders the log view in a browser and checks which status text results from the end of a run
 * combined with the level of a log entry.
 */
import { useRunlogStore } from '@/automation/run/runlog-store'
import { useRunningStore, type LastRunStatus } from '@/automation/run/running-store'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { page } from 'vitest/browser'
import LogView from './LogView.vue'

vi.mock('../chat/chat-context', () => ({ injectChatContext: () => ({}) }))

// An error entry turns `runSuccess` into "Execution failed", but `stopSuccess` still reads
// "Execution stopped".
test.each<[LastRunStatus, 'info' | 'error', string]>([
  ['runSuccess', 'info', 'Execution successful'],
  ['runSuccess', 'error', 'Execution failed'],
  ['runFailed', 'info', 'Execution failed'],
  ['startFailed', 'info', 'Execution failed'],
  ['stopSuccess', 'error', 'Execution stopped'],
])(
  'if a trial run ends with %s and a log entry of the level %s, the status text is %j',
  async (phase, level, text) => {
    // Each case needs its own Pinia, active before the stores are used, or earlier log entries
    // would remain.
    setActivePinia(createPinia())
    useRunlogStore().addLog({ log_level: level, msg_str: 'the last line' })
    useRunningStore().status = phase
    render(LogView)
    await expect.element(page.getByRole('status')).toHaveTextContent(text)
  },
)
