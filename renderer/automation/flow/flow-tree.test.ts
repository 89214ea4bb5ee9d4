import { beforeAll, expect, test } from 'vitest'
import { i18next_default, setUpLanguages } from '@/foundation/i18n/i18n'
import { FlowTree } from './flow-tree'

beforeAll(async () => {
  await setUpLanguages()
  await i18next_default.changeLanguage('zh-CN')
})

function treeOf(flow: string) {
  const keys = flow.split(' ').map((name) => (name.includes('.') ? name : `Code.${name}`))
  const tree = new FlowTree(keys.map((key, index) => ({ key, id: `${index}` })))
  return { tree, indexes: [...keys.keys()] }
}

test.each([
  ['If A Else B IfEnd', '12121', []],
  ['While A File.file_exist B IfEnd ForEnd C', '1223211', []],
  ['Try A Catch B Finally TryEnd', '121211', []],
  ['If A', '12', ['if缺少ifend结束标记']],
  ['If Else A', '112', ['if缺少ifend结束标记']],
  ['Else', '1', ['else缺少对应的if节点']],
  ['IfEnd A', '01', ['ifend缺少对应的if节点']],
  ['While IfEnd A', '111', ['while缺少forend结束标记', 'ifend缺少对应的if节点']],
  ['If ForList Else ForEnd IfEnd', '12221', ['else缺少对应的if节点']],
])('for the flow "%s", FlowTree returns the nesting levels %s and the errors %j', (flow, levels, errors) => {
  const { tree, indexes } = treeOf(flow)
  expect(indexes.map((index) => tree.levelAt(index)).join('')).toBe(levels)
  expect(indexes.flatMap((index) => tree.errorAt(index) ?? [])).toEqual(errors)
})

test.each([
  ['If A Else IfEnd', '0-3 1-1 2-2 0-3'],
  ['Try Catch Catch TryEnd', '0-3 0-3 2-2 0-3'],
  ['Try Try TryEnd Catch TryEnd', '0-4 1-2 1-2 0-4 0-4'],
  ['If A', '0-0 1-1'],
  ['ForStep CV.is_image_exist A CV.is_image_exist_end ForEnd', '0-4 1-3 2-2 1-3 0-4'],
  ['Try If Catch TryEnd IfEnd', '0-3 1-1 0-3 0-3 4-4'],
])(
  'for the actions of the flow "%s", blockAt returns the ranges of actions that move together: %s',
  (flow, blocks) => {
    const { tree, indexes } = treeOf(flow)
    expect(indexes.map((index) => tree.blockAt(index).join('-')).join(' ')).toBe(blocks)
  },
)

test.each([
  ['Window.exist A IfEnd', [0, 2], false],
  ['Folder.folder_exist A IfEnd', [0], false],
  ['If A IfEnd B', [1, 2, 3], false],
  ['If While A ForEnd IfEnd', [3, 1, 2], true],
])('for the flow "%s" and the action indexes %j, areWholeBlocks returns %s', (flow, positions, areWhole) => {
  expect(treeOf(flow).tree.areWholeBlocks(positions)).toBe(areWhole)
})

test('if a block is collapsed, its actions are hidden up to the next Else or the end of the block', () => {
  const { tree } = treeOf('If While A ForEnd Else B IfEnd')
  expect(tree.visibleIndexes(new Set(['0', 'gone']))).toEqual([0, 4, 5, 6])
  expect(tree.visibleIndexes(new Set(['1', '4']))).toEqual([0, 1, 3, 4, 6])
})
