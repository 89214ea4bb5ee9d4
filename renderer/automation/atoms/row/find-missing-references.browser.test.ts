/*
 * Checks that `findMissingReferences` reports sub-flows, elements, images, global variables and
 * flow parameters that the robot doesn't have, and stays silent about existing ones. Each case
 * puts one value into a single action and fills the stores from fake answers.
 */
import { expect, test } from 'vitest'
import type { FormValue, ValueItem } from '@/api/console/atoms'
import { useElementsStore } from '../../elements/elements-store'
import { useCvStore } from '../../elements/images/cv-store'
import { createNode, openFakeRobot } from '../../project/fake-robot'
import { useVariableStore } from '../../project/document/variable-store'
import { findMissingReferences } from './find-missing-references'

/**
 * The name is the same in all cases, so only the id in `data` can decide whether the element
 * exists.
 */
const element = (data: string): ValueItem[] => [{ type: 'element', value: 'Button', data }]
const global = (value: string): ValueItem[] => [{ type: 'g_var', value }]
const parameter = (value: string): ValueItem[] => [{ type: 'p_var', value }]

// With `Script.process` the value is the id of a sub-flow, and an empty one means that nothing is
// selected, which isn't an error. The last case hides the reference inside a table cell.
test.each<[string, FormValue, string, boolean]>([
  ['existing sub-flow', 'sub', 'Script.process', false],
  ['missing sub-flow', 'gone', 'Script.process', true],
  ['no selected sub-flow', '', 'Script.process', false],
  ['existing element', element('1'), 'Common.print', false],
  ['existing image', element('2'), 'Common.print', false],
  ['missing element', element('3'), 'Common.print', true],
  ['existing global variable', global("gv['total']"), 'Common.print', false],
  ['missing global variable', global("gv['sum']"), 'Common.print', true],
  ['expression with an existing global variable', global("gv['total'] + gv['total']"), 'Common.print', false],
  ['existing parameter', parameter('p'), 'Common.print', false],
  [
    'missing parameter in a table',
    [{ varValue: { rpa: 'special', value: parameter('q') } }],
    'Common.print',
    true,
  ],
])(
  'findMissingReferences returns an error only if an action refers to a missing item: %s',
  async (_, value, key, isMissing) => {
    // The element request is answered by type: images get the id 2 and other elements the id 1, so
    // 3 is in neither store.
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
    // `findMissingReferences` returns its result synchronously, so all three stores must be filled
    // first.
    await Promise.all([useElementsStore().load(), useCvStore().load(), useVariableStore().load()])
    expect(findMissingReferences(flow.activeAtom!)).toHaveLength(isMissing ? 1 : 0)
  },
)
