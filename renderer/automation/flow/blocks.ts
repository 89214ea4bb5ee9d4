export type BlockFamily = 'if' | 'for' | 'try' | 'group'

export interface BlockMarker {
  /** The name of the action in error messages about incomplete blocks. */
  type: string
  role: 'start' | 'middle' | 'end'
  family: BlockFamily
}

const start = (family: BlockFamily, type: string = family): BlockMarker => ({ type, role: 'start', family })
const middle = (family: BlockFamily, type: string): BlockMarker => ({ type, role: 'middle', family })
const end = (family: BlockFamily): BlockMarker => ({ type: `${family}end`, role: 'end', family })

/** The actions that start, divide or end a block, such as If, Else and End If. */
export const blockMarkers: ReadonlyMap<string, BlockMarker> = new Map([
  ['Code.If', start('if')],
  ['CV.is_image_exist', start('if')],
  ['File.file_exist', start('if')],
  ['Folder.folder_exist', start('if')],
  ['Window.exist', start('if')],
  ['Code.ElseIf', middle('if', 'elseif')],
  ['Code.Else', middle('if', 'else')],
  ['Code.IfEnd', end('if')],
  ['Code.Try', start('try')],
  ['Code.Catch', middle('try', 'catch')],
  ['Code.Finally', middle('try', 'finally')],
  ['Code.TryEnd', end('try')],
  ['Code.ForStep', start('for', 'stepfor')],
  ['Code.ForDict', start('for', 'dictfor')],
  ['Code.ForList', start('for', 'listfor')],
  ['Excel.loop_excel_content', start('for', 'excelcontentfor')],
  ['BrowserElement.loop_similar', start('for', 'borsimilarfor')],
  ['DataTable.loop_data_table', start('for', 'datatablefor')],
  ['Code.While', start('for', 'while')],
  ['Code.ForEnd', end('for')],
  ['Code.Group', start('group')],
  ['Code.GroupEnd', end('group')],
])

const insertedAfterStart: Record<BlockFamily, string> = {
  if: 'Code.IfEnd',
  for: 'Code.ForEnd',
  try: 'Code.Catch',
  group: 'Code.GroupEnd',
}

/**
 * For each action that starts a block, the key of the action that is inserted below it automatically. For
 * example, `Code.Try` also inserts `Code.Catch`, which also inserts `Code.TryEnd`.
 */
export const blockStartToEnd: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [...blockMarkers]
      .filter(([, { role }]) => role === 'start')
      .map(([key, { family }]) => [key, insertedAfterStart[family]]),
  ),
  'Code.Catch': 'Code.TryEnd',
}

/** Actions that end a block. The user can't insert or drag them. Some of them exist only in old flows. */
export const blockEndKeys: readonly string[] = [
  'Code.IfEnd',
  'Code.ElseIfEnd',
  'Code.ElseEnd',
  'Code.TryEnd',
  'Code.CatchEnd',
  'Code.FinallyEnd',
  'Code.ForStepEnd',
  'Code.ForListEnd',
  'Code.ForDictEnd',
  'Code.ForEnd',
  'Code.WhileEnd',
  'Code.GroupEnd',
  'CV.is_image_exist_end',
]

export const noBreakpointKeys: readonly string[] = [
  ...blockEndKeys.filter((key) => key.startsWith('Code.')),
  'Code.Group',
  'Code.Else',
  'Code.Try',
  'Code.Catch',
  'Code.Finally',
  'Code.Break',
  'Code.Continue',
]

export const isGroupAction = (actionKey: string): boolean => blockMarkers.get(actionKey)?.family === 'group'

export const isDraggableAction = (actionKey: string): boolean =>
  !blockEndKeys.includes(actionKey) && actionKey !== 'Code.Catch'

export const isFoldableAction = (actionKey: string): boolean =>
  Object.hasOwn(blockStartToEnd, actionKey) || actionKey === 'Code.ElseIf' || actionKey === 'Code.Else'

/**
 * Returns the key of an action, and the keys of all actions that are inserted together with it. For example,
 * If is inserted together with End If.
 */
export function getKeysOfInsertedActions(actionKey: string): string[] {
  const partner = Object.hasOwn(blockStartToEnd, actionKey) ? blockStartToEnd[actionKey] : undefined
  return partner ? [actionKey, ...getKeysOfInsertedActions(partner)] : [actionKey]
}
