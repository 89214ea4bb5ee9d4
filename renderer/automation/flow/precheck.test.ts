import { beforeAll, expect, test } from 'vitest'
import { setUpLanguages } from '@/foundation/i18n/i18n'
import { runPrecheck } from './precheck'

beforeAll(setUpLanguages)

const atom = { key: 'Common.print' }
const off = { ...atom, disabled: true }
const trigger = { key: 'Trigger.mail' }
const definedTrigger = { key: 'Mail.arrival' }
const isDefinedAsTrigger = ({ key }: { key?: string }) => key === definedTrigger.key

test.each([
  ['data_not_ready', undefined, true, ''],
  ['malformed_data', [{}], true, ''],
  ['pass', [{}, off], true, ''],
  ['empty_canvas', [], false, ''],
  ['empty_canvas', [{ key: 'Code.GroupEnd' }], false, ''],
  ['all_disabled', [off, { key: 'Code.IfEnd' }, off], false, 'disabled 0,disabled 2'],
  ['trigger_only', [off, trigger], false, 'trigger 1,disabled 0'],
  ['trigger_only', [definedTrigger], false, 'trigger 0'],
  ['draft_unconfirmed', [off, { ...off, pendingConfirm: true }, atom], false, 'draft 1,disabled 0'],
])('%s: %j', (reasonCode, nodes, ok, problems) => {
  const result = runPrecheck(nodes, isDefinedAsTrigger)
  expect(result).toMatchObject({ ok, reasonCode })
  expect((result.problemItems ?? []).map(({ kind, index }) => `${kind} ${index}`).join()).toBe(problems)
})

test('a problem is named as its row is', () => {
  const { problemItems = [] } = runPrecheck([{ ...off, alias: 'Greet' }, off], isDefinedAsTrigger)
  expect(problemItems.map(({ label }) => label)).toEqual(['Greet', 'Common.print'])
})
