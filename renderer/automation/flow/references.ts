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

/** All pieces in a value, those inside tables and designs too. */
export function piecesWithin(value: unknown): ValueItem[] {
  const pieces: ValueItem[] = []
  rewrite(value, (record) => {
    if (isValueItem(record)) pieces.push(record)
    return record
  })
  return pieces
}

interface VariableChange {
  varType: 'g_var' | 'p_var'
  varName: string
  /** Without one, its uses are removed. */
  newVarName?: string
  /** A global variable's name is free text: "order id" is no use of "order". */
  otherNames?: readonly string[]
  /** A row sets the parameter, so the flow variable of that name is the parameter itself. */
  isSetByRow?: boolean
}

const GLOBAL_LOOK_UP = /(?<![\w.])gv\[(?<quote>['"])(?<key>.*?)\k<quote>\]/.source
const QUOTED = /'''[^]*?'''|"""[^]*?"""|'(?:\\.|[^'\\])*'|"(?:\\.|[^"\\])*"/.source

const FORMATTED = String.raw`(?<![\p{L}\p{N}_])(?:[fF][rR]?|[rR][fF])(?:${QUOTED})`
/** In a formatted text a doubled brace is a letter, and a field's expression ends before its format. */
const BRACE_OR_EXPRESSION = new RegExp(String.raw`\{\{|\{(?:${QUOTED}|[^{}:!]|!=)+`, 'g')

/** Not a field, a called function or the name of an argument. */
const asVariable = (names: string) => String.raw`(?<![\p{L}\p{N}_.])(?:${names})(?![\p{L}\p{N}_(]|\s*=[^=])`

const ANY_VARIABLE = new RegExp(
  [`(?<formatted>${FORMATTED})`, asVariable(String.raw`[\p{L}_][\p{L}\p{N}_]*`), QUOTED].join('|'),
  'gu',
)

/** For an expression, or a tag such as `name[0]`. */
export const renameVariables = (
  expression: string,
  newNames: Pick<ReadonlyMap<string, string>, 'get'>,
): string =>
  newNames.get(expression) ??
  expression.replace(ANY_VARIABLE, (found, formatted?: string) =>
    formatted
      ? found.replace(BRACE_OR_EXPRESSION, (part) => renameVariables(part, newNames))
      : (newNames.get(found) ?? found),
  )

/** The names in an expression or tag that may be variables. */
export function variablesIn(expression: string): Set<string> {
  const names = new Set<string>()
  renameVariables(expression, { get: (name) => void names.add(name) })
  return names
}

/**
 * A use may be a longer text, such as `len(name)` or `gv['name']`. A new name also reaches expressions and
 * results; a deletion takes out the variable's own tags only.
 */
export function updateVariableUses(change: VariableChange) {
  const { varType, varName, newVarName, otherNames = [], isSetByRow } = change
  const names = [varName, ...otherNames].sort((a, b) => b.length - a.length).map(escapeRegExp)
  const tokens = [GLOBAL_LOOK_UP, `(?<formatted>${FORMATTED})`, asVariable(names.join('|')), QUOTED]
  const token = new RegExp(tokens.join('|'), 'gu')
  const isGlobal = varType === 'g_var'
  const byBareName = isGlobal ? [varType] : [varType, 'python', ...(isSetByRow ? ['var'] : [])]

  const renamed = ({ type, value }: ValueItem, name: string): string =>
    value.replace(token, (found, quote?: string, key?: string, formatted?: string) => {
      if (formatted) return found.replace(BRACE_OR_EXPRESSION, (value) => renamed({ type, value }, name))
      if (quote) return isGlobal && key === varName ? `gv[${quote}${name}${quote}]` : found
      return found === varName && byBareName.includes(type) ? name : found
    })

  return (node: SavedNode) =>
    rewritePieces(node, (piece) => {
      if (![varType, 'python', 'var'].includes(piece.type)) return piece
      const value = renamed(piece, newVarName ?? '')
      if (value === piece.value) return piece
      if (newVarName !== undefined) return { ...piece, value }
      return piece.type === varType ? undefined : piece
    })
}

/** The callers of a process list its parameters by id and name. */
export const renamePassedParameter = (varId: string, varName: string) => (node: SavedNode) =>
  isProcessCallKey(node.key)
    ? rewriteNode(node, (record) =>
        record.varId === varId && 'varName' in record ? { ...record, varName } : record,
      )
    : node

/** For the results that hold the outputs of a process by their names, as in `outputs_1['amount']`. */
export function renameOutput(results: readonly string[], varName: string, newVarName: string) {
  const lookUp = String.raw`(?<![\p{L}\p{N}_.])(?:${results.map(escapeRegExp).join('|')})(?:\[|\.get\()\s*`
  const output = String.raw`(?<lookUp>${lookUp})(?<quote>['"])${escapeRegExp(varName)}\k<quote>`
  const token = new RegExp([`(?<formatted>${FORMATTED})`, output, QUOTED].join('|'), 'gu')

  const renamed = (expression: string): string =>
    expression.replace(token, (found, formatted?: string, before?: string, quote?: string) => {
      if (formatted) return found.replace(BRACE_OR_EXPRESSION, (part) => renamed(part))
      return before ? [before, newVarName].join(quote) + quote : found
    })

  return (node: SavedNode) =>
    rewritePieces(node, (piece) => {
      const value = ['other', 'str', 'element'].includes(piece.type) ? piece.value : renamed(piece.value)
      return value === piece.value ? piece : { ...piece, value }
    })
}

export const callsProcess = ({ key, inputList }: SavedNode, resourceId: string) =>
  isProcessCallKey(key) && Boolean(inputList?.some(({ value }) => value === resourceId))

export const clearCallsOf = (resourceId: string) => (node: SavedNode) =>
  callsProcess(node, resourceId)
    ? {
        ...node,
        inputList: node.inputList?.map((item) => (item.value === resourceId ? { ...item, value: '' } : item)),
      }
    : node
