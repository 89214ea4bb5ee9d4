import type { Rule, ValidatorRule } from '@/ui'
import { h } from 'vue'
import { t } from '@/foundation/i18n/i18n'
import AgreementTxt from '../widgets/AgreementTxt.vue'
import type { AuthFormData, CaptchaField, CheckboxField, InputField, SlotField, TextKey } from './auth-field'
import { authValidators } from './auth-validators'
import RememberRow from './RememberRow.vue'

const requiredRule = (message: string): Rule => ({ required: true, message, trigger: 'change' })
const checkRule = (validator: ValidatorRule['validator']): Rule => ({ validator, trigger: 'change' })

/** Functions that create the fields of the sign-in, registration and password forms. */
export const authFields = {
  loginName: (): InputField => ({
    key: 'loginName',
    type: 'input',
    placeholder: t('authForm.loginNamePlaceholder'),
    rules: [checkRule(authValidators.loginName)],
  }),

  /**
   * Creates the field for the login name of an account. With some sign-in services, the user also enters the
   * name of a new account here.
   */
  account: (): InputField => ({
    key: 'loginName',
    type: 'input',
    placeholder: t('authForm.accountPlaceholder'),
    rules: [requiredRule(t('authForm.accountPlaceholder'))],
  }),

  /**
   * Creates the field for a password. With `loose`, the field accepts any text: an existing password may not
   * meet the current rules for new passwords.
   */
  password: (loose = false): InputField => ({
    key: 'password',
    type: 'password',
    placeholder: t('authForm.passwordPlaceholder'),
    rules: [loose ? requiredRule(t('authForm.passwordPlaceholder')) : checkRule(authValidators.password)],
  }),

  confirmPassword: (formData: AuthFormData, matchedKey: TextKey = 'password'): InputField => ({
    key: 'confirmPassword',
    type: 'password',
    placeholder: t('authForm.confirmPasswordPlaceholder'),
    rules: [checkRule(authValidators.confirmPassword(() => formData[matchedKey]))],
  }),

  phone: (): InputField => ({
    key: 'phone',
    type: 'input',
    placeholder: t('authForm.phoneRequired'),
    rules: [checkRule(authValidators.phone)],
    props: { maxlength: 11 },
  }),

  captcha: (sendCaptcha: CaptchaField['sendCaptcha']): CaptchaField => ({
    key: 'captcha',
    type: 'captcha',
    placeholder: t('authForm.captchaPlaceholder'),
    rules: [requiredRule(t('authForm.captchaRequired'))],
    props: { maxlength: 6 },
    relationKey: 'phone',
    sendCaptcha,
  }),

  agreement: (): CheckboxField => ({
    key: 'agreement',
    type: 'checkbox',
    rules: [checkRule(authValidators.agreement)],
    customRender: () => h(AgreementTxt),
  }),

  /**
   * Creates the checkbox "Remember password". The optional link beside it opens the form for users who have
   * forgotten their password or want to change it.
   */
  remember: (link?: 'forgotPassword' | 'modifyPassword'): SlotField => ({
    key: 'remember',
    type: 'slot',
    customRender: (context) => h(RememberRow, { ...context, link }),
  }),
}
