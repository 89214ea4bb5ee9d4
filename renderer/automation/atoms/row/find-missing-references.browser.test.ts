import { expect, test } from 'vitest'
import type { FormValue, ValueItem } from '@/api/console/atoms'
import { useElementsStore } from '../../elements/elements-store'
import { useCvStore } from '../../elements/images/cv-store'
import { createNode, openFakeRobot } from '../../project/fake-robot'
import { useVariableStore } from '../../project/document/variable-store'
import { findMissingReferences } from './find-missing-references'

const element = (data: string): ValueItem[] => [{ type: 'element', value: 'Button', data }]
const global = (value: string): ValueItem[] => [{ type: 'g_var', value }]
const parameter = (value: string): ValueItem[] => [{ type: 'p_var', value }]

test.each<[string, FormValue, string, boolean]>([
  ['a process', 'sub', 'Script.process', false],
  ['a process that is gone', 'gone', 'Script.process', true],
  ['no process yet', '', 'Script.process', false],
  ['an element', element('1'), 'Common.print', false],
  ['an image', element('2'), 'Common.print', false],
  ['an element that is gone', element('3'), 'Common.print', true],
  ['a global variable', global("gv['total']"), 'Common.print', false],
  ['a global variable that is gone', global("gv['sum']"), 'Common.print', true],
  ['an expression', global("gv['total'] + gv['total']"), 'Common.print', false],
  ['a parameter', parameter('p'), 'Common.print', false],
  [
    'a parameter that is gone, in a table',
    [{ varValue: { rpa: 'special', value: parameter('q') } }],
    'Common.print',
    true,
  ],
])('a row that names %s', async (_, value, key, isMissing) => {
  const { flow } = await openFakeRobot(
    { main: [createNode(key, value)], sub: [] },
    {
      '/api/robot/global/all': [{ globalId: '1', varName: 'total' }],
      '/api/robot/param/all': [{ id: '1', varName: 'p' }],
      '/api/robot/element/all': ({ elementType }: { elementType: string }) => [
        { id: 'g', name: 'g', elements: [{ id: elementType === 'cv' ? '2' : '1', name: 'Button' }] },
      ],
    },
  )
  await Promise.all([useElementsStore().load(), useCvStore().load(), useVariableStore().load()])
  expect(findMissingReferences(flow.activeAtom!)).toHaveLength(isMissing ? 1 : 0)
})
