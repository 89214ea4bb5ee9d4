import { nodeOf, openFakeRobot } from '@/automation/project/fake-robot'
import { expect, test } from 'vitest'
import { createConfigParamsState } from './config-params-state'

test('the search for a parameter finds its uses in expressions and tables too', async () => {
  const using = (type: string, value: string) => nodeOf('Common.print', [{ type, value }])
  const table = [{ varName: 'sum', varValue: { rpa: 'special', value: [{ type: 'p_var', value: 'rate' }] } }]
  await openFakeRobot({
    main: [
      using('p_var', 'rate'),
      using('other', 'rate'),
      using('p_var', 'rate[0]'),
      using('p_var', 'rates'),
      using('python', 'rate * 2'),
      nodeOf('Script.process', table),
    ],
  })
  const { findQuoted, quotedData } = createConfigParamsState()
  findQuoted('rate')
  expect(quotedData.value?.items[0]?.atoms.map(({ line }) => line)).toEqual([1, 3, 5, 6])
})
