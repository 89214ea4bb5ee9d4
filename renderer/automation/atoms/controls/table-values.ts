import type { FormValue, ValueItem } from '@/api/console/atoms'
import type { ProcessParameter } from '@/api/console/params'
import type { AgentWorkflow } from '@/api/console/workflows'
import { isPlainObject } from 'es-toolkit'
import { parseJson } from '@/foundation/helpers/parse-json'
import { parseVarValue } from '@/automation/flow/form-value'
import { getObjects, toValueItems, unwrapValueItems, wrapValueItems } from '../../values/value-items'

export interface ScriptParam {
  varName: string
  pieces: ValueItem[]
}

export const parseScriptParams = (value?: FormValue): ScriptParam[] =>
  getObjects(parseJson(value)).map(({ varName, varValue }) => ({
    varName: String(varName ?? ''),
    pieces: unwrapValueItems(varValue),
  }))

export const stringifyScriptParams = (params: ScriptParam[]): string =>
  JSON.stringify(params.map(({ varName, pieces }) => ({ varName, varValue: wrapValueItems(pieces) })))

export function createScriptParam(existingParams: ScriptParam[]): ScriptParam {
  const taken = new Set(existingParams.map(({ varName }) => varName))
  let varName = 'para'
  for (let number = 1; taken.has(varName); number++) varName = `para_${number}`
  return { varName, pieces: toValueItems('') }
}

/**
 * An action that calls a sub-flow has one parameter for all inputs of this sub-flow. Returns the value of
 * this parameter: a list with one entry for each input. An input without a stored value gets its default
 * value.
 */
export const createProcessInputValues = (inputs: ProcessParameter[], storedValue?: FormValue) =>
  inputs.map(({ id, varName, varValue }) => {
    const entry = getObjects(storedValue).find(({ varId }) => varId === id)
    return {
      varId: id,
      varName,
      varValue: wrapValueItems(entry ? unwrapValueItems(entry.varValue) : parseVarValue(varValue)),
    }
  })

export const getStoredAiWorkflowId = (storedValue?: FormValue): string =>
  String(getObjects([storedValue])[0]?.agentId ?? '')

/**
 * Returns the value that a parameter stores for an AI workflow, with one entry for each input of the
 * workflow. An input keeps the value that is already stored under its name.
 */
export function createAiWorkflowValue(
  { flowId, authId = 0, inputs }: AgentWorkflow,
  storedValue?: FormValue,
) {
  const entries = getObjects(getObjects([storedValue])[0]?.inputs)
  const piecesFor = (name: string) => unwrapValueItems(entries.find(({ key }) => key === name)?.value)
  return {
    agentId: flowId,
    authId,
    inputs: (inputs ?? []).map(({ name, fileType }) => ({
      key: name,
      value: wrapValueItems(piecesFor(name)),
      type: fileType || 'string',
    })),
  }
}

export interface CustomElement {
  key: string
  name: string
  desc: string
  example: string
}

export interface ContractElements {
  preset: string[]
  custom: CustomElement[]
}

export function parseContractElements(value?: FormValue): ContractElements {
  const parsed = parseJson(value)
  const { preset, custom }: Partial<ContractElements> = isPlainObject(parsed) ? parsed : {}
  return { preset: Array.isArray(preset) ? preset : [], custom: Array.isArray(custom) ? custom : [] }
}

export const stringifyContractElements = ({ preset, custom }: ContractElements) =>
  preset.length + custom.length > 0 ? JSON.stringify({ preset, custom }) : ''
