import type { Rule } from '@/ui'
import type { VNodeChild } from 'vue'

export type TextKey =
  'name' | 'loginName' | 'phone' | 'password' | 'confirmPassword' | 'oldPassword' | 'newPassword' | 'captcha'
export type FlagKey = 'agreement' | 'remember'

/** The values of a sign-in, registration or password form. Each form has only some of these fields. */
export type AuthFormData = Partial<Record<TextKey, string> & Record<FlagKey, boolean>>

/**
 * The events that the buttons and links of a form can emit. The parent component of the form reacts to them,
 * for instance by opening another form.
 */
export type FormEvent = 'submit' | 'switchToRegister' | 'switchToLogin' | 'forgotPassword' | 'modifyPassword'
export type HandleEvents = (event: FormEvent) => void

/** The data that a form passes to the functions that render its custom fields and buttons. */
export interface FormContext {
  formData: AuthFormData
  handleEvents: HandleEvents
  loading: boolean
}

interface BaseField {
  rules?: Rule[]
  disabled?: boolean
}

interface TextField extends BaseField {
  key: TextKey
  placeholder: string
  /** Additional properties for the Vue component of the field. */
  props?: { maxlength?: number }
}

export interface InputField extends TextField {
  type: 'input' | 'password'
}

export interface CaptchaField extends TextField {
  type: 'captcha'
  /** The name of the form field with the phone number to which the verification code is sent. */
  relationKey: TextKey
  sendCaptcha: (phone: string) => Promise<void>
}

export interface CheckboxField extends BaseField {
  key: FlagKey
  type: 'checkbox'
  /** Renders the label of the checkbox. */
  customRender: (context: FormContext) => VNodeChild
}

export interface SlotField extends BaseField {
  key: FlagKey | 'tip'
  type: 'slot'
  /** Renders the whole content of the field. */
  customRender: (context: FormContext) => VNodeChild
}

export type AuthField = InputField | CaptchaField | CheckboxField | SlotField
