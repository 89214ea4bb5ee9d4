/*
 * Runs the validators directly, without a form, on tables of values paired with the translation
 * key of the expected error. A row without a key must pass. Errors are compared as translated
 * text, so the languages are set up before the first case.
 */
import { beforeAll, expect, test } from 'vitest'
import { i18next_default, setUpLanguages, t, type TextKey } from '@/foundation/i18n/i18n'
import { authValidators } from './auth-validators'

beforeAll(async () => {
  await setUpLanguages()
  await i18next_default.changeLanguage('en-US')
})

type Case = [field: 'loginName' | 'password' | 'phone', value: string, fault?: TextKey]

// Some values break several rules and so fix the order of the checks: 31 spaces fail both the
// length and the pattern of a login name, but the length must be reported.
test.each<Case>([
  ['loginName', '张三_Li-4'],
  ['loginName', 'a'.repeat(30)],
  ['loginName', 'Ann Lee', 'authForm.namePatternError'],
  ['loginName', ' '.repeat(31), 'authForm.nameLengthError'],
  ['password', 'abcdefg1'],
  ['password', 'abcdABCD'],
  ['password', 'abcdefg_'],
  ['password', 'a]\\"`~|/'],
  ['password', 'abcdefgh', 'authForm.passwordComplexityError'],
  ['password', 'abcdef[1', 'authForm.passwordPatternError'],
  ['password', 'abcdef 1', 'authForm.passwordPatternError'],
  ['password', '密码abcdef1', 'authForm.passwordPatternError'],
  ['password', '密码', 'authForm.passwordLengthMinError'],
  ['password', '['.repeat(21), 'authForm.passwordLengthMaxError'],
  ['phone', '13800000000'],
  ['phone', '12800000000', 'authForm.phonePatternError'],
  ['phone', '1380000000', 'authForm.phonePatternError'],
])(
  'for the field %s with the value %j, the validator returns this error: %s',
  async (field, value, fault) => {
    const check = authValidators[field]({}, value)
    // A string given to `toThrow` need only be contained in the message. Without an expected
    // fault, a rejection fails the test by itself.
    if (fault) await expect(check).rejects.toThrow(t(fault))
    else await check
  },
)

// The last row also differs from its confirmation, yet the missing first password must be reported
// before the mismatch.
test.each<[chosen: string, confirmation: string, fault?: TextKey]>([
  ['abcdefg1', 'abcdefg1'],
  ['abcdefg1', 'abcdefg2', 'authForm.passwordMismatch'],
  ['', 'abcdefg1', 'authForm.passwordPlaceholder'],
])(
  'for the password %j and the confirmation %j, the validator returns this error: %s',
  async (chosen, confirmation, fault) => {
    const check = authValidators.confirmPassword(() => chosen)({}, confirmation)
    if (fault) await expect(check).rejects.toThrow(t(fault))
    else await check
  },
)
