import type { FormItem, FormValue } from '@/api/console/atoms'
import type { SmartCompVersion, SmartMeta } from '@/api/console/smart'
import { smartCodeToMeta } from '@/api/engine/smart'
import { quiet } from '@/api/request'
import { chosenValues } from '@/automation/atoms/controls/options'
import { applyDynamics } from '@/automation/flow/dynamics'
import { loadExpressions } from '@/automation/flow/expressions'
import { allParameters, mapLists, type ParameterLists, type SavedNode } from '@/automation/flow/flow-node'
import { resultNames } from '@/automation/flow/flow-variables'
import { plainInputs, rebuildOutputs } from '@/automation/flow/node-creation'
import { toSavedNode, toSavedValue } from '@/automation/flow/node-forms'
import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useVariableStore } from '@/automation/project/document/variable-store'
import { t } from '@/foundation/i18n/i18n'
import { isEqual } from 'es-toolkit'

/** Loads what the parameters of a version are made with. Await it before you make or change them. */
export const prepareParameters = () => Promise.all([useAtomMetaStore().atomMeta.ensure(), loadExpressions()])

/**
 * A version holds only what stands in its parameters now. Its code, read once more, tells what the user has set
 * from the samples. Where that fails, all of it counts as set.
 */
export const describeFormer = async (former?: SmartCompVersion) =>
  former ? smartCodeToMeta({ code: former.smartCode }, quiet).catch(() => null) : null

/** With the parameters that a new node has. */
const startedFrom = (meta: SmartMeta, former?: SmartCompVersion) =>
  rebuildOutputs(meta, former?.outputList ?? [], {
    common: useAtomMetaStore().commonAdvancedParameter,
    names: resultNames(useFlowStore().nodes, useVariableStore().globalNames),
  })

const isSample = ({ key, value }: FormItem, samples: readonly FormItem[]) =>
  samples.some(
    (sample) =>
      sample.key === key &&
      isEqual(toSavedValue(sample.value ?? sample.default ?? ''), toSavedValue(value ?? '')),
  )

const kindOf = ({ key, types, formType }: FormItem) => [key, types, formType?.type].join()

/** What the user has set stays, unless the parameter is of another kind now or has lost that option. */
function withSetValue(item: FormItem, setItems: readonly FormItem[]): FormItem {
  const value = setItems.find((former) => kindOf(former) === kindOf(item))?.value
  const isOffered = (chosen: unknown) => item.options?.some((option) => option.value === chosen)
  const isTaken = value !== undefined && (!item.options?.length || chosenValues(value).every(isOffered))
  return isTaken ? { ...item, value } : item
}

/**
 * A description as a version's definition. What the user has set in the former version stays. Without a description,
 * the version can still be tried: with the former parameters, but no title.
 */
export function applySmartMeta(
  meta: SmartMeta | null,
  former: SmartCompVersion | undefined,
  formerMeta: SmartMeta | null,
) {
  const described = startedFrom(meta ?? { ...former, title: '' }, former)
  const samples = allParameters(startedFrom(formerMeta ?? { title: '' }, former))
  const setItems = allParameters(shownListsOf(former ?? {})).filter((item) => !isSample(item, samples))
  const lists = applyDynamics(
    mapLists((list) => (described[list] ?? []).map((item) => withSetValue(item, setItems))),
  )
  return { ...described, ...lists, key: former?.key, alias: former?.alias || described.title }
}

/** An input that is marked as advanced stands among the advanced parameters alone. */
export const shownListsOf = (version: Partial<ParameterLists>) => ({
  ...mapLists((list) => version[list] ?? []),
  inputList: plainInputs(version),
})

export function withValues(
  version: SmartCompVersion,
  values: Record<string, FormValue | undefined>,
): SmartCompVersion {
  const lists = mapLists((list) =>
    (version[list] ?? []).map((item) =>
      Object.hasOwn(values, item.key) ? { ...item, value: values[item.key] } : item,
    ),
  )
  return { ...version, ...applyDynamics(lists) }
}

/** With what the user has set in the flow. */
export function withValuesOfNode(version: SmartCompVersion, node: SavedNode): SmartCompVersion {
  const lists = mapLists((list) =>
    (version[list] ?? []).map((item) => ({ ...item, ...node[list]?.find(({ key }) => key === item.key) })),
  )
  return { ...version, ...applyDynamics(lists), alias: node.alias || version.alias }
}

export const nodeOfVersion = (
  version: SmartCompVersion,
  place: Pick<SavedNode, 'key' | 'id' | 'disabled' | 'breakpoint'>,
): SavedNode =>
  toSavedNode({
    ...place,
    ...shownListsOf(version),
    version: version.version,
    alias: version.alias || version.title || t('smartComponent.smartComponent'),
  })

/** The sentence of its row, with each parameter's title in its place. */
export const commentOf = (version: SmartCompVersion) =>
  (version.comment ?? '').replace(/@\{([^:|}]*)[^}]*\}/g, (_, key: string) => {
    const title = allParameters(version).find((item) => item.key === key)?.title
    return `[${title ?? key}]`
  })
