import type { Rule } from '@/ui'
import { t, type TextKey } from '@/foundation/i18n/i18n'

/** Returns the translation key of an error message, or undefined if the value is valid. */
type Check = (value: string) => TextKey | undefined

const check = (findFault: Check) => async (_rule: Rule, value?: string) => {
  const fault = findFault(value ?? '')
  if (fault) throw new Error(t(fault))
}

const passwordCharacters = /^[\w!@#$%^&*()+\-=\]{};':"\\|,.<>?/~`]+$/
const passwordClasses = [/[a-z]/, /[A-Z]/, /\d/, /[^a-zA-Z\d]/]

/** Validation rules for the fields of the sign-in, registration and password forms. */
export const authValidators = {
  loginName: check((name) => {
    if (!name) return 'authForm.loginNamePlaceholder'
    if (name.length > 30) return 'authForm.nameLengthError'
    if (!/^[\w\-\u4E00-\u9FA5]+$/.test(name)) return 'authForm.namePatternError'
    return undefined
  }),

  password: check((password) => {
    if (!password) return 'authForm.passwordPlaceholder'
    if (password.length < 8) return 'authForm.passwordLengthMinError'
    if (password.length > 20) return 'authForm.passwordLengthMaxError'
    if (!passwordCharacters.test(password)) return 'authForm.passwordPatternError'
    const classes = passwordClasses.filter((characters) => characters.test(password))
    return classes.length < 2 ? 'authForm.passwordComplexityError' : undefined
  }),

  phone: check((phone) => {
    if (!phone) return 'authForm.phoneRequired'
    return /^1[3-9]\d{9}$/.test(phone) ? undefined : 'authForm.phonePatternError'
  }),

  /**
   * Checks whether the user has typed the password a second time without a mistake. `getPassword` returns the
   * password that was typed first.
   */
  confirmPassword: (getPassword: () => string | undefined) =>
    check((confirmation) => {
      if (!getPassword()) return 'authForm.passwordPlaceholder'
      if (!confirmation) return 'authForm.confirmPasswordPlaceholder'
      return confirmation === getPassword() ? undefined : 'authForm.passwordMismatch'
    }),

  agreement: async (_rule: Rule, agreed?: boolean) => {
    if (!agreed) throw new Error(t('authForm.agreementRequired'))
  },
}
