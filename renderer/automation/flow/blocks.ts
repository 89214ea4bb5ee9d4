export type BlockFamily = 'if' | 'for' | 'try' | 'group'

export interface BlockMarker {
  /** Its name in the messages about a broken block. */
  type: string
  role: 'start' | 'middle' | 'end'
  family: BlockFamily
}

const start = (family: BlockFamily, type: string = family): BlockMarker => ({ type, role: 'start', family })
const middle = (family: BlockFamily, type: string): BlockMarker => ({ type, role: 'middle', family })
const end = (family: BlockFamily): BlockMarker => ({ type: `${family}end`, role: 'end', family })

/** The atoms that open, divide or close a block. */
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

/** The marker that is inserted together with a key; it may bring one more. */
export const blockStartToEnd: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [...blockMarkers]
      .filter(([, { role }]) => role === 'start')
      .map(([key, { family }]) => [key, insertedAfterStart[family]]),
  ),
  'Code.Catch': 'Code.TryEnd',
}

/** Nobody inserts or drags these. Some close no block, and are only met in old flows. */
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

export const isGroupKey = (key: string) => blockMarkers.get(key)?.family === 'group'

export const isDraggableKey = (key: string) => !blockEndKeys.includes(key) && key !== 'Code.Catch'

export const isFoldableKey = (key: string) =>
  Object.hasOwn(blockStartToEnd, key) || key === 'Code.ElseIf' || key === 'Code.Else'

/** The key, followed by those of the markers that an insertion brings with it. */
export function keysOfBlock(key: string): string[] {
  const partner = Object.hasOwn(blockStartToEnd, key) ? blockStartToEnd[key] : undefined
  return partner ? [key, ...keysOfBlock(partner)] : [key]
}
