import { beforeAll, expect, test } from 'vitest'
import { setUpLanguages } from '@/foundation/i18n/i18n'
import { runPrecheck } from './precheck'

beforeAll(setUpLanguages)

const atom = { key: 'Common.print' }
const disabledAtom = { ...atom, disabled: true }
const trigger = { key: 'Trigger.mail' }
const definedTrigger = { key: 'Mail.arrival' }
const isDefinedAsTrigger = ({ key }: { key?: string }) => key === definedTrigger.key

test.each([
  ['data_not_ready', undefined, true, ''],
  ['malformed_data', [{}], true, ''],
  ['pass', [{}, disabledAtom], true, ''],
  ['empty_canvas', [], false, ''],
  ['empty_canvas', [{ key: 'Code.GroupEnd' }], false, ''],
  ['all_disabled', [disabledAtom, { key: 'Code.IfEnd' }, disabledAtom], false, 'disabled 0,disabled 2'],
  ['trigger_only', [disabledAtom, trigger], false, 'trigger 1,disabled 0'],
  ['trigger_only', [definedTrigger], false, 'trigger 0'],
  [
    'draft_unconfirmed',
    [disabledAtom, { ...disabledAtom, pendingConfirm: true }, atom],
    false,
    'draft 1,disabled 0',
  ],
])(
  'before a run, runPrecheck returns the code "%s" for a flow with the actions %j',
  (reasonCode, nodes, ok, problems) => {
    const result = runPrecheck(nodes, isDefinedAsTrigger)
    expect(result).toMatchObject({ ok, reasonCode })
    expect((result.problemItems ?? []).map(({ kind, index }) => `${kind} ${index}`).join()).toBe(problems)
  },
)

test('runPrecheck names a disabled action by its alias, or by its key if the action has no alias', () => {
  const { problemItems = [] } = runPrecheck(
    [{ ...disabledAtom, alias: 'Greet' }, disabledAtom],
    isDefinedAsTrigger,
  )
  expect(problemItems.map(({ label }) => label)).toEqual(['Greet', 'Common.print'])
})
