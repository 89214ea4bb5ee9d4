import {
  robotSharedFilePage,
  robotSharedVarGet,
  type SharedFile,
  type SharedVariable,
} from '@/api/console/shared'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { reportFailure } from '@/foundation/page/failures'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { useProcessStore } from '../../project/document/process-store'

const ALL_FILES = 1000

/**
 * Creates a list and the function that loads the list. With `again: false`, the list is loaded only once for
 * each robot, even if many actions need it. If loading fails, the current entries are kept.
 */
function sharedList<Entry>(request: () => Promise<Entry[]>) {
  const entries = shallowRef<Entry[]>([])
  let requestedRobotId: string | undefined
  const startRequest = createLatestRequestCheck()

  async function load({ again = true } = {}): Promise<void> {
    const robotId = useProcessStore().project.id
    if (!again && requestedRobotId === robotId) return
    requestedRobotId = robotId
    const isNewest = startRequest()
    const answer = await request().catch(reportFailure)
    if (answer && isNewest()) entries.value = answer
  }

  return [entries, load] as const
}

const toOption = ({ id, sharedVarName, subVarList }: SharedVariable) => ({
  value: id,
  label: sharedVarName,
  subVarList: subVarList ?? [],
})

/** The variables and files that all robots of a workspace share. */
export const useSharedDataStore = defineStore('sharedData', () => {
  const [sharedVariables, getSharedVariables] = sharedList(async () =>
    (await robotSharedVarGet()).map(toOption),
  )
  const [sharedFiles, getSharedFiles] = sharedList<SharedFile>(
    async () => (await robotSharedFilePage({ pageSize: ALL_FILES })).records,
  )
  const fileName = (id: string) => sharedFiles.value.find(({ fileId }) => String(fileId) === id)?.fileName
  return { sharedVariables, sharedFiles, getSharedVariables, getSharedFiles, fileName }
})
