import { h, type VNodeChild } from 'vue'
import { t } from '@/foundation/i18n/i18n'
import { sendVerificationCode } from '../send-verification-code'
import type { AuthField, AuthFormData, FormContext, FormEvent, SlotField } from './auth-field'
import { authFields } from './auth-fields'
import MainActions from './MainActions.vue'

/**
 * The fields and buttons of a sign-in, registration or password form. Their labels are in the language that
 * was selected when this object was created.
 */
export interface AuthFormConfig {
  fields: AuthField[]
  /** Renders the buttons and links below the form fields. */
  actionsRender: (context: FormContext) => VNodeChild
}

interface Actions {
  text: string
  /** The label of the button while the form is being sent. Without this text, the button doesn't change. */
  busyText?: string
  link?: { event: FormEvent; text: string; question?: string }
}

const actions =
  ({ busyText, ...texts }: Actions): AuthFormConfig['actionsRender'] =>
  ({ handleEvents, loading }) =>
    h(MainActions, { ...texts, busyText, handleEvents, loading: Boolean(busyText) && loading })

/**
 * The next three functions create the main buttons of the forms. If the user is accepting an invitation, the
 * buttons say so in their labels.
 */
const signInActions = (invited: boolean, canRegister: boolean) =>
  actions({
    text: t(invited ? 'authForm.loginAndJoin' : 'authForm.login'),
    busyText: t('authForm.loggingIn'),
    link: canRegister
      ? { event: 'switchToRegister', question: t('authForm.noAccount'), text: t('authForm.register') }
      : undefined,
  })
const registerActions = (invited: boolean) =>
  actions({
    text: t(invited ? 'authForm.registerAndJoin' : 'authForm.register'),
    busyText: t('authForm.registering'),
    link: { event: 'switchToLogin', question: t('authForm.hasAccount'), text: t('authForm.loginNow') },
  })
const completeActions = (invited: boolean) =>
  actions({ text: t(invited ? 'authForm.completeAndJoin' : 'authForm.complete') })

const accountPhone = () => ({ ...authFields.phone(), placeholder: t('authForm.accountPlaceholder') })

const complexityTip = (): SlotField => ({
  key: 'tip',
  type: 'slot',
  customRender: () =>
    h('p', { class: 'm-0 text-[12px] text-text-secondary' }, t('authForm.passwordComplexityTip')),
})

/**
 * Returns the fields and buttons of the form for signing in with a password. Returns undefined if there is no
 * such form for the given edition and authentication type.
 */
export function getPasswordLoginConfig(
  invited = false,
  edition = 'saas',
  authType = 'uap',
): AuthFormConfig | undefined {
  const password = authFields.password(true)
  const agreement = authFields.agreement()
  switch (`${edition}_${authType}`) {
    case 'saas_uap':
      return {
        fields: [
          accountPhone(),
          password,
          agreement,
          ...(invited ? [] : [authFields.remember('forgotPassword')]),
        ],
        actionsRender: signInActions(invited, true),
      }
    case 'enterprise_uap':
      return {
        fields: [accountPhone(), password, agreement, authFields.remember('modifyPassword')],
        actionsRender: signInActions(invited, false),
      }
    case 'saas_casdoor':
      return {
        fields: [authFields.account(), password, agreement, authFields.remember()],
        actionsRender: signInActions(invited, true),
      }
    default:
      return undefined
  }
}

export function getCodeLoginConfig(
  invited = false,
  edition = 'saas',
  authType = 'uap',
): AuthFormConfig | undefined {
  if (edition !== 'saas' || authType !== 'uap') return undefined
  return {
    fields: [
      authFields.phone(),
      authFields.captcha((phone) => sendVerificationCode(phone, 'login', false)),
      authFields.agreement(),
    ],
    actionsRender: signInActions(invited, true),
  }
}

export function getRegisterConfig(
  formData: AuthFormData,
  invited = false,
  edition = 'saas',
  authType = 'uap',
): AuthFormConfig | undefined {
  switch (`${edition}_${authType}`) {
    case 'saas_uap':
      return {
        fields: [
          authFields.loginName(),
          authFields.phone(),
          authFields.captcha((phone) => sendVerificationCode(phone, 'register')),
          authFields.agreement(),
        ],
        actionsRender: registerActions(invited),
      }
    case 'saas_casdoor':
      return {
        fields: [
          authFields.account(),
          authFields.phone(),
          authFields.password(),
          authFields.confirmPassword(formData),
          authFields.agreement(),
        ],
        actionsRender: registerActions(invited),
      }
    default:
      return undefined
  }
}

export const forgotPasswordConfig = (): AuthFormConfig => ({
  fields: [
    authFields.phone(),
    authFields.captcha((phone) => sendVerificationCode(phone, 'set_password', false)),
  ],
  actionsRender: actions({ text: t('authForm.nextStep') }),
})

export const getSetPasswordConfig = (formData: AuthFormData, invited = false): AuthFormConfig => ({
  fields: [authFields.password(), authFields.confirmPassword(formData), complexityTip()],
  actionsRender: completeActions(invited),
})

export const getModifyPasswordConfig = (formData: AuthFormData, invited = false): AuthFormConfig => ({
  fields: [
    accountPhone(),
    {
      ...authFields.password(true),
      key: 'oldPassword',
      placeholder: t('authForm.currentPasswordPlaceholder'),
    },
    { ...authFields.password(), key: 'newPassword' },
    authFields.confirmPassword(formData, 'newPassword'),
    complexityTip(),
  ],
  actionsRender: completeActions(invited),
})

/** Returns a read-only form. It displays the account with which the user is about to accept an invitation. */
export function getJoinConfirmConfig(): AuthFormConfig {
  const fields: AuthField[] = [
    { ...authFields.loginName(), key: 'name' },
    accountPhone(),
    authFields.agreement(),
  ]
  return {
    fields: fields.map((field) => ({ ...field, disabled: true })),
    actionsRender: actions({
      text: t('authForm.confirmJoin'),
      busyText: t('authForm.confirmJoin'),
      link: { event: 'switchToLogin', text: t('authForm.useOtherAccount') },
    }),
  }
}
