import { noop, omit } from 'es-toolkit'
import { computed, shallowRef } from 'vue'
import * as api from '@/api/console/elements'
import { quiet, readIfExists } from '@/api/request'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported, reportFailure, ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { useProcessStore } from '../project/document/process-store'
import type { LibraryGroup } from './element-groups'
import { deleteElementsAndReferences, renameElementAndReferences } from './element-uses'

const NO_GROUPS: readonly LibraryGroup[] = []

/**
 * Creates the list of all elements or of all images of the open robot, with functions that load and change
 * this list. If a change fails, the returned promise rejects.
 */
export function createElementLibrary(elementType: api.ElementType) {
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
  /**
   * True if the list of elements couldn't be loaded. The page then shows an error instead of an empty list.
   */
  const hasFailed = computed(() => failedRobotId.value === process.project.id && !isLoaded.value)
  const startRequest = createLatestRequestCheck()
  /** The newest request for the list of elements. Undefined if no request is pending. */
  let loading: Promise<void> | undefined

  const robot = () => ({ robotId: process.project.id })
  const find = (id?: string) => byId.value.get(String(id))
  /**
   * Returns true if no element has this id. Returns false as long as the list isn't loaded, because the
   * element may exist.
   */
  const isMissing = (id: string) => isLoaded.value && !find(id)

  async function fetchGroups(): Promise<void> {
    const robotId = process.project.id
    if (!robotId) return
    const isNewest = startRequest()
    const answer = await api.getAllElements({ robotId, elementType }).catch(reportFailure)
    if (!isNewest()) return loading
    failedRobotId.value = answer ? undefined : robotId
    if (answer) take(robotId, answer)
  }

  function take(robotId: string, answer: readonly api.ElementGroup[]): void {
    loaded.value = { robotId, groups: answer.map((group) => ({ ...group, elements: group.elements ?? [] })) }
  }

  /**
   * Loads the list of elements again when the user returns to the robot, but doesn't display it yet. Resolves
   * to a function that displays the loaded list.
   */
  async function prepareReload(): Promise<() => void> {
    const former = loaded.value
    const { robotId } = robot()
    const request = readIfExists(() => api.getAllElements({ robotId, elementType }, quiet))
    // If the list can't be loaded, keep the old one: the user can continue to edit and save the flows with
    // it.
    const answer = await request.catch(rethrowUnlessReported)
    if (!answer) return noop
    return () => {
      // If another request has loaded the list while this one was pending, keep that list, because it is just
      // as new.
      if (loaded.value === former) take(robotId, answer)
    }
  }

  /**
   * Loads the list of elements. Never rejects: if loading fails, the user sees an error message, and the
   * current list is kept.
   */
  function load(): Promise<void> {
    const request = fetchGroups().finally(() => {
      if (loading === request) loading = undefined
    })
    return (loading = request)
  }

  /**
   * Waits until the list of elements is loaded, and rejects if that fails. Without the list, existing
   * elements would be saved as new ones, and names could be used twice.
   */
  async function untilLoaded(): Promise<void> {
    const isStillOpen = process.createOpenCheck()
    if (!isLoaded.value) await (loading ?? load())
    if (!isStillOpen() || !isLoaded.value) throw new ReportedError('There is no library')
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
    const deletion = deleteElementsAndReferences(ids, () => api.deleteGroup(group))
    return change(deletion, 'common.deleteSuccess')
  }

  function deleteElement(elementId: string): Promise<void> {
    const element = { ...robot(), elementId }
    const deletion = deleteElementsAndReferences([String(elementId)], () => api.deleteElement(element))
    return change(deletion, 'common.deleteSuccess')
  }

  const moveElement = (elementId: string, groupId: string) =>
    change(api.moveElement({ ...robot(), elementId, groupId }), 'elementManager.moved')

  const copyElement = (elementId: string) =>
    change(api.copyElement({ ...robot(), elementId }), 'common.copySuccess')

  const getDetail = (elementId: string) => api.getElementDetail({ ...robot(), elementId })

  /** Saves an element, and resolves to its id. If the element isn't in the list yet, a new one is created. */
  async function save(element: Omit<api.ElementRecord, 'id'> & { id?: string }, newGroup?: string) {
    await untilLoaded()
    const former = find(element.id)
    // An existing element stays in its group, unless the caller passes a new group.
    const group = groups.value.find(({ elements }) => elements.some(({ id }) => id === former?.id))
    const groupName = newGroup ?? group?.name ?? ''
    const isImage = elementType === 'cv'
    const target = { ...robot(), type: elementType, groupName }
    let id = former?.id
    if (former) {
      const request = { ...(isImage ? target : robot()), element: { ...element, id: former.id } }
      const send = () => api.updateElement(request)
      await (former.name === element.name
        ? send()
        : renameElementAndReferences(String(former.id), element.name, send))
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
    isMissing,
    load,
    prepareReload,
    untilLoaded,
    addGroup,
    renameGroup,
    deleteGroup,
    deleteElement,
    moveElement,
    copyElement,
    getDetail,
    save,
  }
}
