/*
 * Checks the functions for cron expressions with tables of inputs and expected results. Validation
 * is compared as a list of short strings, so the order of the errors matters too. The other cases
 * cover how weekdays are rewritten and how a text is matched to a preset.
 */
import { expect, test } from 'vitest'
import { buildCronExpression, CRON_DEFAULT_FIELDS, matchCronPreset, validateCronExpression } from './cron'

test.each([
  ['0 9 * * 7', []],
  ['*/100 05 1/ JAN-mar mon-fri/2', []],
  [' ', ['expression empty']],
  ['0 9 * * ', ['expression fieldCount 0 9 * *']],
  ['60 * 0 * 8', ['minute range 60', 'day range 0', 'dayOfWeek range 8']],
  ['5-1,1-60 * * * *', ['minute reversed 5-1', 'minute range 1-60']],
  [
    '1-5/10,59/1,*/0 */x * * *',
    ['minute step 1-5/10', 'minute step 59/1', 'minute step */0', 'hour step */x'],
  ],
  ['0 0 ?,Last * 1#2', ['day unsupported ?', 'day unsupported Last', 'dayOfWeek unsupported 1#2']],
  ['0 0 1,,99 * *', ['day empty 1,,99']],
  ['jan 1/2/3 1-2-3 * *', ['minute token jan', 'hour token 1/2/3', 'day token 1-2-3']],
])('for the cron expression "%s", validateCronExpression returns these errors: %j', (text, errors) => {
  // Joins the values of each error in the order in which its object was built: field, code, value.
  // An error without a value gives two words, as in "expression empty".
  expect(validateCronExpression(text).map((error) => Object.values(error).join(' '))).toEqual(errors)
})

test.each([
  ['7', '6'],
  ['1-7,7', '1-6,6'],
  ['*/7', '*/7'],
  ['17', '17'],
  [' ', '*'],
])('buildCronExpression writes the weekday "%s" as "%s"', (dayOfWeek, written) => {
  expect(buildCronExpression({ ...CRON_DEFAULT_FIELDS, dayOfWeek })).toBe(`0 9 * * ${written}`)
})

// Names are valid in an expression but aren't converted to numbers, so "mon-fri" never equals the
// "0-4" of the preset.
test('matchCronPreset returns undefined if the weekdays are written as "mon-fri" instead of numbers', () => {
  expect([' */5  * * * *', '0 9 * * mon-fri', '0 9'].map(matchCronPreset)).toEqual([
    'everyFiveMinutes',
    undefined,
    undefined,
  ])
})
