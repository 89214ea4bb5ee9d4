import { escapeRegExp, isPlainObject, mapValues } from 'es-toolkit'
import type { ValueItem } from '@/api/console/atoms'
import { isProcessCallKey } from './atom-keys'
import { parameterLists, type SavedNode } from './flow-node'
import { isValueItem } from './form-value'

/**
 * A function that is called for each object inside a parameter value. It returns the same object if nothing
 * changes, a new object as a replacement, or `undefined` if the object must be removed from its list.
 */
type RecordChange = (record: Record<string, unknown>) => object | undefined

/**
 * Matches the JSON text of a table or of the design of a dialog. In such a text, each list of `ValueItem`s
 * has the form `{"rpa": "special", "value": […]}`.
 */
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

/**
 * Calls `change` for all objects inside a value, and returns the changed value. Returns the value itself if
 * nothing has changed.
 */
function rewrite(value: unknown, change: RecordChange): unknown {
  if (typeof value === 'string') return WRAPPER.test(value) ? rewriteJson(value, change) : value
  if (Array.isArray(value)) {
    const entries = value.map((entry) => rewrite(entry, change))
    const isSame = entries.every((entry, index) => entry === value[index])
    return isSame ? value : entries.filter((entry) => entry !== undefined)
  }
  if (!isPlainObject(value)) return value
  // Don't search for JSON inside a `ValueItem`, because its text was typed by the user.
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

/**
 * Replaces all `ValueItem`s in the parameters of an action by the results of `change`, and returns the
 * changed action. Tables and designs of dialogs are included.
 */
export const changeValueItems = (
  node: SavedNode,
  change: (piece: ValueItem) => ValueItem | undefined,
  lists?: readonly ListName[],
): SavedNode =>
  rewriteNode(
    node,
    (record) => (isValueItem(record) && typeof record.value === 'string' ? change(record) : record),
    lists,
  )

/** Returns all `ValueItem`s inside a value, including those in tables and in designs of dialogs. */
export function findValueItems(value: unknown): ValueItem[] {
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
  /** The new name of the variable. Undefined if the variable was deleted. */
  newVarName?: string
  /**
   * The names of all other global variables. They can contain spaces, and so they can contain the name of
   * this variable: "order id" isn't a use of "order".
   */
  otherNames?: readonly string[]
  /**
   * True if an action stores its result under the name of this parameter. Then flow variables with this name
   * refer to the parameter, and are renamed together with it.
   */
  isSetByRow?: boolean
}

const GLOBAL_LOOK_UP = /(?<![\w.])gv\[(?<quote>['"])(?<key>.*?)\k<quote>\]/.source
const QUOTED = /'''[^]*?'''|"""[^]*?"""|'(?:\\.|[^'\\])*'|"(?:\\.|[^"\\])*"/.source

const FORMATTED = String.raw`(?<![\p{L}\p{N}_])(?:[fF][rR]?|[rR][fF])(?:${QUOTED})`
/**
 * Matches the expressions inside a Python f-string, without their formats. Also matches double braces, which
 * stand for a single brace and don't start an expression.
 */
const BRACE_OR_EXPRESSION = new RegExp(String.raw`\{\{|\{(?:${QUOTED}|[^{}:!]|!=)+`, 'g')

/**
 * Returns a regular expression that finds these names in Python code, but only where they are variables.
 * Attributes, called functions and names of arguments are ignored.
 */
const asVariable = (names: string) => String.raw`(?<![\p{L}\p{N}_.])(?:${names})(?![\p{L}\p{N}_(]|\s*=[^=])`

const ANY_VARIABLE = new RegExp(
  [`(?<formatted>${FORMATTED})`, asVariable(String.raw`[\p{L}_][\p{L}\p{N}_]*`), QUOTED].join('|'),
  'gu',
)

/** Renames variables in a Python expression, or in a reference such as `name[0]`. */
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

/** Returns all names in a Python expression that may be variables. */
export function findVariableNames(expression: string): Set<string> {
  const names = new Set<string>()
  renameVariables(expression, { get: (name) => void names.add(name) })
  return names
}

/**
 * Returns a function that updates an action after a variable was renamed or deleted. A new name is also set
 * inside expressions such as `len(name)` or `gv['name']`. After a deletion, the variable is removed together
 * with the function that the user has chosen for it, as in `gv['name'].upper()`. Python code stays unchanged.
 */
export function createVariableReferenceUpdater(change: VariableChange): (node: SavedNode) => SavedNode {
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
    changeValueItems(node, (piece) => {
      if (![varType, 'python', 'var'].includes(piece.type)) return piece
      const value = renamed(piece, newVarName ?? '')
      if (value === piece.value) return piece
      if (newVarName !== undefined) return { ...piece, value }
      return piece.type === varType ? undefined : piece
    })
}

/**
 * Returns a function that updates an action after a parameter of a sub-flow was renamed. Actions that call
 * the sub-flow store the names of its parameters.
 */
export const createParameterRenamer = (parameterId: string, newName: string) => (node: SavedNode) =>
  isProcessCallKey(node.key)
    ? rewriteNode(node, (record) =>
        record.varId === parameterId && 'varName' in record ? { ...record, varName: newName } : record,
      )
    : node

/**
 * Returns a function that updates an action after an output of a sub-flow was renamed. `dictNames` are the
 * names of the variables that contain the outputs. For example, if `amount` is renamed to `total`, the
 * function changes `outputs_1['amount']` to `outputs_1['total']`.
 */
export function createOutputRenamer(
  dictNames: readonly string[],
  oldName: string,
  newName: string,
): (node: SavedNode) => SavedNode {
  const lookUp = String.raw`(?<![\p{L}\p{N}_.])(?:${dictNames.map(escapeRegExp).join('|')})(?:\[|\.get\()\s*`
  const output = String.raw`(?<lookUp>${lookUp})(?<quote>['"])${escapeRegExp(oldName)}\k<quote>`
  const token = new RegExp([`(?<formatted>${FORMATTED})`, output, QUOTED].join('|'), 'gu')

  const renamed = (expression: string): string =>
    expression.replace(token, (found, formatted?: string, before?: string, quote?: string) => {
      if (formatted) return found.replace(BRACE_OR_EXPRESSION, (part) => renamed(part))
      return before ? [before, newName].join(quote) + quote : found
    })

  return (node: SavedNode) =>
    changeValueItems(node, (piece) => {
      const value = ['other', 'str', 'element'].includes(piece.type) ? piece.value : renamed(piece.value)
      return value === piece.value ? piece : { ...piece, value }
    })
}

export const callsProcess = ({ key, inputList }: SavedNode, calledId: string) =>
  isProcessCallKey(key) && Boolean(inputList?.some(({ value }) => value === calledId))

export const createFlowReferenceRemover = (calledId: string) => (node: SavedNode) =>
  callsProcess(node, calledId)
    ? {
        ...node,
        inputList: node.inputList?.map((item) => (item.value === calledId ? { ...item, value: '' } : item)),
      }
    : node
