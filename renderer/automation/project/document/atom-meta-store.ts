import { defineStore } from 'pinia'
import { computed } from 'vue'
import { atomLikeList, atomNewTree, emptyAtomMeta } from '@/api/console/atoms'
import { componentEditingList } from '@/api/console/components'
import { flattenAtoms } from '@/automation/flow/atom-tree'
import { createLoadableValue } from './loadable-value'
import { useProcessStore } from './process-store'

/**
 * The kinds of actions that the palette of the editor offers, such as "Click element", and the parameters
 * that all of them have in common.
 */
export const useAtomMetaStore = defineStore('atomMeta', () => {
  const process = useProcessStore()

  const atomMeta = createLoadableValue(atomNewTree, emptyAtomMeta)
  const favorite = createLoadableValue(atomLikeList, [])
  const componentTree = createLoadableValue(() => componentEditingList({ robotId: process.project.id }), [])

  const atomicTreeData = computed(() => atomMeta.state.value.atomicTree)
  const atomicTreeDataFlat = computed(() => flattenAtoms(atomicTreeData.value, false))
  const extendTree = computed(() => atomMeta.state.value.atomicTreeExtend)
  const commonAdvancedParameter = computed(() => atomMeta.state.value.commonAdvancedParameter)
  const globalVarTypeList = computed(() => atomMeta.state.value.types)
  const globalVarTypeOption = computed(() =>
    Object.values(globalVarTypeList.value).filter(({ channel }) => channel.split(',').includes('global')),
  )

  /**
   * Discards all data when a robot is closed, because the next robot may be opened in another language or by
   * another user.
   */
  const reset = () => [atomMeta, favorite, componentTree].forEach((source) => source.reset())

  return {
    atomMeta,
    favorite,
    componentTree,
    atomicTreeData,
    atomicTreeDataFlat,
    extendTree,
    commonAdvancedParameter,
    globalVarTypeList,
    globalVarTypeOption,
    reset,
  }
})
