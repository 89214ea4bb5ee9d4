import { escapeRegExp, isPlainObject, mapValues } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isProcessCallKey } from './atom-keys'
import { parameterLists, type SavedNode } from './flow-node'
import { isValueItem } from './form-value'

/** Answers the record itself to leave it, another to replace it, and nothing to take it out of its list. */
type RecordChange = (record: Record<string, unknown>) => object | undefined

/** Tables and dialog designs are stored as JSON text, with their pieces in this wrapper. */
const WRAPPER = /^\s*[[{][^]*"rpa"\s*:\s*"special"/

function rewriteJson(text: string, change: RecordChange): string {
  try {
    const value: unknown = JSON.parse(text)
    const rewritten = rewrite(value, change)
    return rewritten === value ? text : JSON.stringify(rewritten)
  } catch {
    return text
  }
}

/** What holds nothing to change stays the very same object. */
function rewrite(value: unknown, change: RecordChange): unknown {
  if (typeof value === 'string') return WRAPPER.test(value) ? rewriteJson(value, change) : value
  if (Array.isArray(value)) {
    const entries = value.map((entry) => rewrite(entry, change))
    const isSame = entries.every((entry, place) => entry === value[place])
    return isSame ? value : entries.filter((entry) => entry !== undefined)
  }
  if (!isPlainObject(value)) return value
  // The text of a piece is the user's own, whatever it looks like.
  if (typeof value.type === 'string' && typeof value.value === 'string') return change(value)
  const fields = mapValues(value, (field) => rewrite(field, change))
  return change(Object.keys(value).every((name) => fields[name] === value[name]) ? value : fields)
}

type ListName = (typeof parameterLists)[number]

function rewriteNode(
  node: SavedNode,
  change: RecordChange,
  lists: readonly ListName[] = parameterLists,
): SavedNode {
  return lists.reduce((changed, list) => {
    const items = rewrite(node[list], change)
    return items === node[list] ? changed : { ...changed, [list]: items }
  }, node)
}

/** Changes the pieces of a node's parameters, those inside tables and designs too. */
export const rewritePieces = (
  node: SavedNode,
  change: (piece: ValueItem) => ValueItem | undefined,
  lists?: readonly ListName[],
) =>
  rewriteNode(
    node,
    (record) => (isValueItem(record) && typeof record.value === 'string' ? change(record) : record),
    lists,
  )

export interface VariableChange {
  varType: 'g_var' | 'p_var'
  varName: string
  /** Without one, its uses are removed. */
  newVarName?: string
  /** A global variable's name is free text: "order id" is no use of "order". */
  otherNames?: readonly string[]
}

/** A use may be a longer text, such as `len(name)` or `gv['name']`. */
export function updateVariableUses({ varType, varName, newVarName, otherNames = [] }: VariableChange) {
  const names = [varName, ...otherNames].sort((a, b) => b.length - a.length).map(escapeRegExp)
  const anyName = new RegExp(`(?<![\\p{L}\\p{N}_.])(?:${names.join('|')})(?![\\p{L}\\p{N}_])`, 'gu')
  return (node: SavedNode) =>
    rewritePieces(node, (piece) => {
      if (piece.type !== varType || !piece.value.match(anyName)?.includes(varName)) return piece
      if (newVarName === undefined) return undefined
      return {
        ...piece,
        value: piece.value.replace(anyName, (name) => (name === varName ? newVarName : name)),
      }
    })
}

/** The callers of a process list its parameters by id and name. */
export const renamePassedParameter = (varId: string, varName: string) => (node: SavedNode) =>
  isProcessCallKey(node.key)
    ? rewriteNode(node, (record) =>
        record.varId === varId && 'varName' in record ? { ...record, varName } : record,
      )
    : node

export const callsProcess = ({ key, inputList }: SavedNode, resourceId: string) =>
  isProcessCallKey(key) && Boolean(inputList?.some(({ value }) => value === resourceId))

export const clearCallsOf = (resourceId: string) => (node: SavedNode) =>
  callsProcess(node, resourceId)
    ? {
        ...node,
        inputList: node.inputList?.map((item) => (item.value === resourceId ? { ...item, value: '' } : item)),
      }
    : node
