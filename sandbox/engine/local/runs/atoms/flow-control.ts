/*
 * Supplies the conditions, loops and small basic actions of a flow. A condition goes through
 * `holds`, which reads the operator first and then picks a one-value test or a two-value
 * comparison; nearly all the comparisons rest on `compareValues`. The loops are generators: they
 * set their variables before they yield, so the actions inside a round find the current values,
 * and the loop ends when the generator returns.
 */
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable, Step } from '../interpreter/step'
import {
  asDictionary,
  asList,
  asText,
  isEmpty,
  isTrue,
  looksLikeNumber,
  removeRoundingError,
} from '../interpreter/values'

const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : value)

/**
 * Returns a negative number, 0 or a positive number, like a sort callback. Two values that look
 * like numbers are compared as numbers, so "10" is greater than "9", although as text it would be
 * smaller.
 */
function compareValues(left: unknown, right: unknown): number {
  if ([left, right].map(trimmed).every(looksLikeNumber)) return Number(left) - Number(right)
  if (typeof left === 'boolean' || typeof right === 'boolean') {
    // If one side is a boolean, both sides are reduced to 0 or 1, so true is greater than false.
    return Number(isTrue(left)) - Number(isTrue(right))
  }
  const [one, other] = [asText(left), asText(right)]
  return one === other ? 0 : one < other ? -1 : 1
}

/**
 * Searches the items of a list, the keys (not the values) of a dictionary, and otherwise the text
 * of the value. Items are matched by `compareValues`, so the number 1 is found by the text "1".
 */
function contains(whole: unknown, part: unknown): boolean {
  if (typeof whole !== 'object' || !whole) return asText(whole).includes(asText(part))
  return (Array.isArray(whole) ? whole : Object.keys(whole)).some((item) => compareValues(item, part) === 0)
}

const tests = new Map<string, (value: unknown) => boolean>([
  ['isnull', isEmpty],
  ['notnull', (value) => !isEmpty(value)],
  ['true', isTrue],
  ['false', (value) => !isTrue(value)],
])

const comparisons = new Map<string, (left: unknown, right: unknown) => boolean>([
  ['==', (left, right) => compareValues(left, right) === 0],
  ['!=', (left, right) => compareValues(left, right) !== 0],
  ['>', (left, right) => compareValues(left, right) > 0],
  ['>=', (left, right) => compareValues(left, right) >= 0],
  ['<', (left, right) => compareValues(left, right) < 0],
  ['<=', (left, right) => compareValues(left, right) <= 0],
  ['contains', contains],
  ['not_contains', (left, right) => !contains(left, right)],
  ['startswith', (left, right) => asText(left).startsWith(asText(right))],
  ['endswith', (left, right) => asText(left).endsWith(asText(right))],
])

async function holds(step: Step): Promise<boolean> {
  const condition = await step.text('condition')
  const left = await step.value('args1')
  const test = tests.get(condition)
  if (test) return test(left)
  const compare = comparisons.get(condition)
  if (!compare) throw new Failure(t('没有选择条件', 'No condition is chosen'))
  // The second value is evaluated here and not earlier, because the one-value tests don't use it.
  return compare(left, await step.value('args2'))
}

export const flowControlAtoms: AtomTable = {
  'Code.If': { test: holds },
  'Code.ElseIf': { test: holds },
  'Code.While': {
    async *rounds(step) {
      while (await holds(step)) yield
    },
  },
  'Code.ForStep': {
    async *rounds(step) {
      // The limits are read once, before the first round. Changing their variables inside the loop
      // has no effect.
      const [start, end, stride] = [
        await step.number('start'),
        await step.number('end'),
        await step.number('step', 1),
      ]
      if (!stride) throw new Failure(t('每次加的数不能是 0', 'The step cannot be 0'))
      for (let round = 0; ; round++) {
        // Multiplying, instead of adding the step again and again, keeps rounding errors from
        // piling up. From 0 to 0.3 in steps of 0.1, the last product is 0.30000000000000004, which
        // without the correction would exceed the end and lose a round.
        const index = removeRoundingError(start + round * stride)
        // The end is included: 5 to 1 with step -2 gives 5, 3, 1. If the start is already past the
        // end, there is no round.
        if (stride > 0 ? index > end : index < end) return
        yield step.set('index', index)
      }
    },
  },
  'Code.ForList': {
    async *rounds(step) {
      // Loop over a copy of the list, because the actions in the loop may add items to the list.
      for (const [index, item] of [...asList(await step.value('list'))].entries()) {
        step.set('position', index + 1)
        yield step.set('item', item)
      }
    },
  },
  'Code.ForDict': {
    async *rounds(step) {
      for (const [key, value] of Object.entries(asDictionary(await step.value('dictionary')))) {
        step.set('key', key)
        yield step.set('value', value)
      }
    },
  },
  'Common.print': {
    async act(step) {
      const level = (['warning', 'error'] as const).find((name) => name === step.stored('level'))
      step.log(await step.text('message'), level)
    },
  },
  'Common.wait': { act: (step) => step.wait('seconds') },
  'Common.raise': {
    async act(step) {
      throw new Failure(await step.text('message'))
    },
  },
}
