import type { ElementData } from '@common/picker-protocol'
import { defineStore } from 'pinia'
import { watch } from 'vue'
import { createElement, updateElement } from '@/api/console/elements'
import { patiently } from '@/api/request'
import { onPageEvent } from '@/foundation/page/event-bus'
import { mayPass } from '@/foundation/transport/may-pass'
import type { SavedNode } from '../flow/flow-node'
import { useProcessStore } from '../project/document/process-store'
import { defaultElementName } from './element-name'
import { renameWithUses } from './element-uses'
import { createLibrary } from './library'
import { freshPictures, noSnapshots, uploadPictures, type Draft } from './snapshots'

const NO_NODE = { id: '', key: '', version: '', alias: '' }

/** The screen and web elements of the open robot. */
export const useElementsStore = defineStore('elements', () => {
  const process = useProcessStore()
  const library = createLibrary('common')

  /** Given out, and not in the library yet. */
  const newNames = new Set<string>()
  watch(library.elements, (all) => all.forEach(({ name }) => newNames.delete(name)), { flush: 'sync' })
  onPageEvent('project-closed', () => newNames.clear())

  /** Whether another element bears the name. */
  const checkName = (name: string, ownId?: string) =>
    newNames.has(name) || library.elements.value.some((other) => other.name === name && other.id !== ownId)

  const draftOf = (picked: ElementData): Draft<ElementData> => ({
    ...freshPictures(picked),
    name: defaultElementName(picked, checkName),
    commonSubType: 'single',
    icon: '',
    data: { ...picked, img: noSnapshots },
  })

  /** Stores a pick as it is. The caller loads the library once it has added all of its elements. */
  async function addNewElement(picked: ElementData) {
    const target = { type: 'common', robotId: process.project.id, groupName: picked.app } as const
    const draft = draftOf(picked)
    const { name, commonSubType, icon } = draft
    newNames.add(name)
    try {
      const ids = await uploadPictures(draft)
      const element = { name, commonSubType, icon, ...ids, elementData: JSON.stringify(picked) }
      return { ...(await createElement({ ...target, element })), name }
    } catch (failure) {
      // One that went unanswered may have arrived all the same.
      if (!mayPass(failure)) newNames.delete(name)
      throw failure
    }
  }

  /** The data-scraping window stores its elements itself, and may have renamed one. */
  async function followOtherWindow(): Promise<void> {
    const before = library.elements.value
    await library.load()
    for (const { id, name } of before) {
      const newName = library.find(id)?.name ?? name
      if (newName !== name) await renameWithUses(String(id), newName, () => Promise.resolve())
    }
  }

  /** The values of a path name global variables as the parameters of a row do. */
  async function followVariable(rename: (node: SavedNode) => SavedNode): Promise<void> {
    const robotId = process.project.id
    await library.untilLoaded()
    const renamed = library.elements.value.flatMap(({ id, name, elementData }) => {
      const [item] = rename({ ...NO_NODE, inputList: [{ key: '', value: elementData }] }).inputList ?? []
      return item?.value === elementData ? [] : { id, name, elementData: String(item?.value) }
    })
    if (renamed.length === 0) return
    await Promise.allSettled(renamed.map((element) => patiently(() => updateElement({ robotId, element }))))
    await library.load()
  }

  return { ...library, checkName, draftOf, addNewElement, followOtherWindow, followVariable }
})
