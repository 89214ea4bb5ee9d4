import type { ElementData } from '@common/picker-protocol'
import { defineStore } from 'pinia'
import { watch } from 'vue'
import { createElement, updateElement } from '@/api/console/elements'
import { retryUntilAvailable } from '@/api/request'
import { onPageEvent } from '@/foundation/page/event-bus'
import { isTemporaryFailure } from '@/foundation/transport/temporary-failure'
import type { SavedNode } from '../flow/flow-node'
import { useProcessStore } from '../project/document/process-store'
import { createElementName } from './create-element-name'
import { renameElementAndReferences } from './element-uses'
import { createElementLibrary } from './element-library'
import { getPickedPictures, noSnapshots, uploadPictures, type Draft } from './snapshots'

const NO_NODE = { id: '', key: '', version: '', alias: '' }

/** The elements of the open robot: parts of windows and web pages that its actions can find again. */
export const useElementsStore = defineStore('elements', () => {
  const process = useProcessStore()
  const library = createElementLibrary('common')

  /**
   * Names of new elements that aren't in the loaded list yet. No other element may get one of these names.
   */
  const newNames = new Set<string>()
  watch(library.elements, (all) => all.forEach(({ name }) => newNames.delete(name)), { flush: 'sync' })
  onPageEvent('project-closed', () => newNames.clear())

  /** Returns true if another element already has this name. */
  const checkName = (name: string, ownId?: string) =>
    newNames.has(name) || library.elements.value.some((other) => other.name === name && other.id !== ownId)

  const createDraft = (picked: ElementData): Draft<ElementData> => ({
    ...getPickedPictures(picked),
    name: createElementName(picked, checkName),
    commonSubType: 'single',
    icon: '',
    data: { ...picked, img: noSnapshots },
  })

  /**
   * Saves an element that the user has just selected on the screen, without opening the editor. After the
   * last new element, the caller must load the list of elements again.
   */
  async function addNewElement(picked: ElementData) {
    const target = { type: 'common', robotId: process.project.id, groupName: picked.app } as const
    const draft = createDraft(picked)
    const { name, commonSubType, icon } = draft
    newNames.add(name)
    try {
      const ids = await uploadPictures(draft)
      const element = { name, commonSubType, icon, ...ids, elementData: JSON.stringify(picked) }
      return { ...(await createElement({ ...target, element })), name }
    } catch (failure) {
      // If the server hasn't responded, it may still have saved the element. So the name stays reserved.
      if (!isTemporaryFailure(failure)) newNames.delete(name)
      throw failure
    }
  }

  /**
   * Loads the list of elements again after the data-scraping window has changed it. If the user has renamed
   * an element there, its references in the flows are updated.
   */
  async function updateAfterDataScraping(): Promise<void> {
    const before = library.elements.value
    await library.load()
    for (const { id, name } of before) {
      const newName = library.find(id)?.name ?? name
      if (newName !== name) await renameElementAndReferences(String(id), newName, () => Promise.resolve())
    }
  }

  /**
   * Updates the stored elements after a global variable was renamed, because the path of an element can
   * contain global variables.
   */
  async function updateAfterVariableRename(rename: (node: SavedNode) => SavedNode): Promise<void> {
    const robotId = process.project.id
    await library.untilLoaded()
    const renamed = library.elements.value.flatMap(({ id, name, elementData }) => {
      const [item] = rename({ ...NO_NODE, inputList: [{ key: '', value: elementData }] }).inputList ?? []
      return item?.value === elementData ? [] : { id, name, elementData: String(item?.value) }
    })
    if (renamed.length === 0) return
    await Promise.allSettled(
      renamed.map((element) => retryUntilAvailable(() => updateElement({ robotId, element }))),
    )
    await library.load()
  }

  return {
    ...library,
    checkName,
    createDraft,
    addNewElement,
    updateAfterDataScraping,
    updateAfterVariableRename,
  }
})
