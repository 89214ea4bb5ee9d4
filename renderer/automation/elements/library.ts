import { noop, omit } from 'es-toolkit'
import { computed, shallowRef } from 'vue'
import * as api from '@/api/console/elements'
import { quiet, readIfAny } from '@/api/request'
import { createQuestions } from '@/foundation/helpers/questions'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { ignoreTold, reportFailure, ToldError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { useProcessStore } from '../project/document/process-store'
import type { LibraryGroup } from './element-groups'
import { deleteWithUses, renameWithUses } from './element-uses'

const NO_GROUPS: readonly LibraryGroup[] = []

/** What the open robot's elements and its images have in common. An action that fails rejects. */
export function createLibrary(elementType: api.ElementType) {
  const process = useProcessStore()
  const loaded = shallowRef<{ robotId: string; groups: readonly LibraryGroup[] }>()
  const ofOpenRobot = computed(() =>
    loaded.value?.robotId === process.project.id ? loaded.value : undefined,
  )
  const isLoaded = computed(() => ofOpenRobot.value !== undefined)
  const groups = computed(() => ofOpenRobot.value?.groups ?? NO_GROUPS)
  const elements = computed(() => groups.value.flatMap((group) => group.elements))
  const byId = computed(() => new Map(elements.value.map((element) => [String(element.id), element])))
  const failedRobotId = shallowRef<string>()
  /** An empty library would look the same. */
  const hasFailed = computed(() => failedRobotId.value === process.project.id && !isLoaded.value)
  const ask = createQuestions()
  /** The newest request, until it is answered. */
  let loading: Promise<void> | undefined

  const robot = () => ({ robotId: process.project.id })
  const find = (id?: string) => byId.value.get(String(id))
  /** False also while the library hasn't loaded. */
  const lacks = (id: string) => isLoaded.value && !find(id)

  async function fetchGroups(): Promise<void> {
    const robotId = process.project.id
    if (!robotId) return
    const isNewest = ask()
    const answer = await api.getAllElements({ robotId, elementType }).catch(reportFailure)
    if (!isNewest()) return loading
    failedRobotId.value = answer ? undefined : robotId
    if (answer) take(robotId, answer)
  }

  function take(robotId: string, answer: readonly api.ElementGroup[]): void {
    loaded.value = { robotId, groups: answer.map((group) => ({ ...group, elements: group.elements ?? [] })) }
  }

  /** For whoever comes back to the robot. Answers how to show what is stored by now. */
  async function readAnew(): Promise<() => void> {
    const former = loaded.value
    const { robotId } = robot()
    const request = readIfAny(() => api.getAllElements({ robotId, elementType }, quiet))
    // Flows can be saved without it, also where it alone stays silent.
    const answer = await request.catch(ignoreTold)
    if (!answer) return noop
    return () => {
      // An answer that came later is as new.
      if (loaded.value === former) take(robotId, answer)
    }
  }

  /** Never rejects: a failure has been shown, and the library stays as it was. */
  function load(): Promise<void> {
    const request = fetchGroups().finally(() => {
      if (loading === request) loading = undefined
    })
    return (loading = request)
  }

  /** Without the library each element would pass as new, and each name as free. */
  async function untilLoaded(): Promise<void> {
    const isStillOpen = process.stillOpen()
    if (!isLoaded.value) await (loading ?? load())
    if (!isStillOpen() || !isLoaded.value) throw new ToldError('There is no library')
  }

  async function change(request: Promise<unknown>, success: TextKey): Promise<void> {
    await request
    void message.success(t(success))
    await load()
  }

  const addGroup = (groupName: string) =>
    change(api.createGroup({ ...robot(), groupName, elementType }), 'elementManager.added')

  const renameGroup = (groupId: string, groupName: string) =>
    change(api.renameGroup({ ...robot(), groupId, groupName, elementType }), 'common.renameSuccess')

  function deleteGroup(groupId: string): Promise<void> {
    const ids = groups.value.find(({ id }) => id === groupId)?.elements.map(({ id }) => String(id)) ?? []
    const group = { ...robot(), groupId }
    const deletion = deleteWithUses(ids, () => api.deleteGroup(group))
    return change(deletion, 'common.deleteSuccess')
  }

  function deleteElement(elementId: string): Promise<void> {
    const element = { ...robot(), elementId }
    const deletion = deleteWithUses([String(elementId)], () => api.deleteElement(element))
    return change(deletion, 'common.deleteSuccess')
  }

  const moveElement = (elementId: string, groupId: string) =>
    change(api.moveElement({ ...robot(), elementId, groupId }), 'elementManager.moved')

  const copyElement = (elementId: string) =>
    change(api.copyElement({ ...robot(), elementId }), 'common.copySuccess')

  const detailOf = (elementId: string) => api.getElementDetail({ ...robot(), elementId })

  /** Updates what the library holds, else makes it anew. Answers the id. */
  async function save(element: Omit<api.ElementRecord, 'id'> & { id?: string }, newGroup?: string) {
    await untilLoaded()
    const former = find(element.id)
    // One that is only edited stays where it is.
    const group = groups.value.find(({ elements }) => elements.some(({ id }) => id === former?.id))
    const groupName = newGroup ?? group?.name ?? ''
    const isImage = elementType === 'cv'
    const target = { ...robot(), type: elementType, groupName }
    let id = former?.id
    if (former) {
      const request = { ...(isImage ? target : robot()), element: { ...element, id: former.id } }
      const send = () => api.updateElement(request)
      await (former.name === element.name ? send() : renameWithUses(String(former.id), element.name, send))
    }
    const fields = isImage ? element : omit(element, ['imageUrl', 'parentImageUrl'])
    id ??= (await api.createElement({ ...target, element: { ...fields, id: undefined } })).elementId
    await load()
    return id
  }

  return {
    groups,
    elements,
    isLoaded,
    hasFailed,
    find,
    lacks,
    load,
    readAnew,
    untilLoaded,
    addGroup,
    renameGroup,
    deleteGroup,
    deleteElement,
    moveElement,
    copyElement,
    detailOf,
    save,
  }
}
