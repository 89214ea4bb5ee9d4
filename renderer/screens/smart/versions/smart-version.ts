import type { FormItem, FormValue } from '@/api/console/atoms'
import type { SmartCompVersion, SmartMeta } from '@/api/console/smart'
import { smartCodeToMeta } from '@/api/engine/smart'
import { quiet } from '@/api/request'
import { getChosenOptions } from '@/automation/atoms/controls/options'
import { evaluateParameterExpressions } from '@/automation/flow/dynamics'
import { loadExpressionInterpreter } from '@/automation/flow/expressions'
import {
  getAllParameters,
  mapParameterLists,
  type ParameterLists,
  type SavedNode,
} from '@/automation/flow/flow-node'
import { collectVariableNames } from '@/automation/flow/flow-variables'
import { getBasicInputs, rebuildOutputs } from '@/automation/flow/node-creation'
import { toSavedNode, toSavedValue } from '@/automation/flow/node-forms'
import { useAtomMetaStore } from '@/automation/project/document/atom-meta-store'
import { useFlowStore } from '@/automation/project/document/flow-store'
import { useVariableStore } from '@/automation/project/document/variable-store'
import { t } from '@/foundation/i18n/i18n'
import { isEqual } from 'es-toolkit'

/** Loads the data that the other functions of this file need. Await this function before you call them. */
export const loadAtomMetaAndInterpreter = (): Promise<unknown> =>
  Promise.all([useAtomMetaStore().atomMeta.ensureLoaded(), loadExpressionInterpreter()])

/**
 * Lets the engine read the parameters of a version from its code again, with their original values.
 * `applySmartMeta` compares the current values with the original ones, to find out which values the user has
 * changed.
 */
export const loadVersionDescription = async (version?: SmartCompVersion): Promise<SmartMeta | null> =>
  version ? smartCodeToMeta({ code: version.smartCode }, quiet).catch(() => null) : null

/**
 * Adds the advanced parameters that every action has to the description of an action. The outputs keep the
 * variables of the previous version.
 */
const addNodeParameters = (meta: SmartMeta, previous?: SmartCompVersion) =>
  rebuildOutputs(meta, previous?.outputList ?? [], {
    common: useAtomMetaStore().commonAdvancedParameter,
    names: collectVariableNames(useFlowStore().nodes, useVariableStore().globalNames),
  })

const isSample = ({ key, value }: FormItem, samples: readonly FormItem[]) =>
  samples.some(
    (sample) =>
      sample.key === key &&
      isEqual(toSavedValue(sample.value ?? sample.default ?? ''), toSavedValue(value ?? '')),
  )

const kindOf = ({ key, types, formType }: FormItem) => [key, types, formType?.type].join()

/**
 * Returns the parameter with the value that the user has set in the previous version. The value isn't used if
 * the type of the parameter has changed, or if the chosen option no longer exists.
 */
function withSetValue(item: FormItem, setItems: readonly FormItem[]): FormItem {
  const value = setItems.find((previous) => kindOf(previous) === kindOf(item))?.value
  const isOffered = (chosen: unknown) => item.options?.some((option) => option.value === chosen)
  const isTaken = value !== undefined && (!item.options?.length || getChosenOptions(value).every(isOffered))
  return isTaken ? { ...item, value } : item
}

/**
 * Creates the title and the parameters of a new version of a smart component from `meta`, which describes the
 * code of this version. Values that the user has set in the previous version are kept. If `meta` is null, the
 * title is empty, and the previous parameters are used.
 */
export function applySmartMeta(
  meta: SmartMeta | null,
  previous: SmartCompVersion | undefined,
  previousMeta: SmartMeta | null,
) {
  const described = addNodeParameters(meta ?? { ...previous, title: '' }, previous)
  const samples = getAllParameters(addNodeParameters(previousMeta ?? { title: '' }, previous))
  const setItems = getAllParameters(getFormParameters(previous ?? {})).filter(
    (item) => !isSample(item, samples),
  )
  const lists = evaluateParameterExpressions(
    mapParameterLists((list) => (described[list] ?? []).map((item) => withSetValue(item, setItems))),
  )
  return { ...described, ...lists, key: previous?.key, alias: previous?.alias || described.title }
}

/**
 * Returns the parameters as the form displays them. Inputs that are marked as advanced are removed from the
 * normal inputs, because the list of advanced parameters already contains them.
 */
export const getFormParameters = (version: Partial<ParameterLists>): ParameterLists => ({
  ...mapParameterLists((list) => version[list] ?? []),
  inputList: getBasicInputs(version),
})

export function replaceParameterValues(
  version: SmartCompVersion,
  values: Record<string, FormValue | undefined>,
): SmartCompVersion {
  const lists = mapParameterLists((list) =>
    (version[list] ?? []).map((item) =>
      Object.hasOwn(values, item.key) ? { ...item, value: values[item.key] } : item,
    ),
  )
  return { ...version, ...evaluateParameterExpressions(lists) }
}

/**
 * Returns the version of a smart component (written by a language model) with the parameter values and the
 * name that the user has set in the flow.
 */
export function applyNodeValues(version: SmartCompVersion, node: SavedNode): SmartCompVersion {
  const lists = mapParameterLists((list) =>
    (version[list] ?? []).map((item) => ({ ...item, ...node[list]?.find(({ key }) => key === item.key) })),
  )
  return { ...version, ...evaluateParameterExpressions(lists), alias: node.alias || version.alias }
}

export const createNodeFromVersion = (
  version: SmartCompVersion,
  nodeState: Pick<SavedNode, 'key' | 'id' | 'disabled' | 'breakpoint'>,
): SavedNode =>
  toSavedNode({
    ...nodeState,
    ...getFormParameters(version),
    version: version.version,
    alias: version.alias || version.title || t('smartComponent.smartComponent'),
  })

/**
 * Returns the description of an action as readable text: references to parameters are replaced by the titles
 * of the parameters.
 */
export const formatComponentDescription = (version: SmartCompVersion): string =>
  (version.comment ?? '').replace(/@\{([^:|}]*)[^}]*\}/g, (_, key: string) => {
    const title = getAllParameters(version).find((item) => item.key === key)?.title
    return `[${title ?? key}]`
  })
