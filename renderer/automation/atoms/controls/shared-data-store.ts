import {
  robotSharedFilePage,
  robotSharedVarGet,
  type SharedFile,
  type SharedVariable,
} from '@/api/console/shared'
import { createQuestions } from '@/foundation/helpers/questions'
import { reportFailure } from '@/foundation/page/failures'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { useProcessStore } from '../../project/document/process-store'

const ALL_FILES = 1000

/** Loaded once for each robot however many rows show it, and again on request. A failure keeps what is there. */
function sharedList<Entry>(request: () => Promise<Entry[]>) {
  const entries = shallowRef<Entry[]>([])
  let askedFor: string | undefined
  const ask = createQuestions()

  async function load({ again = true } = {}): Promise<void> {
    const robotId = useProcessStore().project.id
    if (!again && askedFor === robotId) return
    askedFor = robotId
    const isNewest = ask()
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

/** The variables and files that a workspace shares between its robots. */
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
