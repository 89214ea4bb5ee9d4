/*
 * Implements the flow actions that set variables, calculate, split texts, extend lists and shift
 * dates. Each reads its parameters from the step and stores its result with `step.set`, except
 * `Data.append_item`, which pushes onto the list it was given.
 */
import dayjs from 'dayjs'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable } from '../interpreter/step'
import { convertToType, assertNotTooLong, removeRoundingError } from '../interpreter/values'

const operations = new Map<unknown, (left: number, right: number) => number>([
  ['+', (left, right) => left + right],
  ['-', (left, right) => left - right],
  ['*', (left, right) => left * right],
  ['/', (left, right) => left / right],
  ['%', (left, right) => left % right],
])

/**
 * Rounds a number. Halves are rounded away from zero: 1.005 becomes 1.01, although JavaScript stores 1.005 as
 * a slightly smaller number.
 */
function round(number: number, decimals: number): number {
  // 1.005 * 100 gives 100.49999999999999; corrected to 100.5, it rounds to 101 and ends as 1.01.
  // The sign is taken off first because Math.round would turn -2.5 into -2.
  const scaled = removeRoundingError(Math.abs(number) * 10 ** decimals)
  // Near 2^53, doubles have no digits left for the decimals. With 10 decimals, this branch starts
  // just above 100000.
  return scaled > 1e15
    ? removeRoundingError(number)
    : (Math.sign(number) * Math.round(scaled)) / 10 ** decimals
}

export const dataAtoms: AtomTable = {
  'Data.set_variable': {
    // The copy keeps two variables from sharing one list, where appending to one would change the
    // other.
    act: async (step) =>
      step.set(
        'variable',
        structuredClone(convertToType(await step.text('value_type'), await step.value('value'))),
      ),
  },
  'Data.calculate': {
    async act(step) {
      const operate = operations.get(step.stored('operator'))
      // An unknown operator yields NaN, so it fails like 1 / 0 (Infinity) and 0 / 0 (NaN).
      const outcome = operate?.(await step.number('left'), await step.number('right')) ?? NaN
      if (!Number.isFinite(outcome)) {
        throw new Failure(
          t('算不出结果：除以了 0，或数字太大', 'No result: a division by 0, or too large a number'),
        )
      }
      step.set('number', round(outcome, await step.number('decimals', 10)))
    },
  },
  'Data.split_text': {
    async act(step) {
      const text = await step.text('text')
      // Splitting an empty text would give a list with one empty item, so it is handled
      // separately. Without a separator, the text is split into lines.
      step.set('parts', text ? text.split((await step.text('separator')) || /\r?\n/) : [])
    },
  },
  'Data.append_item': {
    async act(step) {
      const list = await step.value('list')
      if (!Array.isArray(list)) throw new Failure(t('请选择一个列表变量', 'Please choose a list variable'))
      // Copying the item first means that a list appended to itself receives a snapshot, not a
      // cycle.
      assertNotTooLong(list).push(structuredClone(await step.value('item')))
    },
  },
  'Data.shift_date': {
    async act(step) {
      const from = await step.text('from')
      // An empty date means now, and negative days go back.
      const date = dayjs(from || undefined).add(await step.number('days', 0), 'day')
      if (!date.isValid()) throw new Failure(t(`“${from}”不是日期`, `"${from}" is not a date`))
      step.set('date', date.format(await step.text('format')))
    },
  },
}
