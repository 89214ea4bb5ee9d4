import type { Rule } from '@/ui'
import type { VNodeChild } from 'vue'

export type TextKey =
  'name' | 'loginName' | 'phone' | 'password' | 'confirmPassword' | 'oldPassword' | 'newPassword' | 'captcha'
export type FlagKey = 'agreement' | 'remember'

/** The values of an account form. Each form has only some of these fields. */
export type AuthFormData = Partial<Record<TextKey, string> & Record<FlagKey, boolean>>

/** The events of the buttons and links in a form. The screen that contains the form handles them. */
export type FormEvent = 'submit' | 'switchToRegister' | 'switchToLogin' | 'forgotPassword' | 'modifyPassword'
export type HandleEvents = (event: FormEvent) => void

/** The data that the render functions of a form receive. */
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
  /** Additional properties of the input component. */
  props?: { maxlength?: number }
}

export interface InputField extends TextField {
  type: 'input' | 'password'
}

export interface CaptchaField extends TextField {
  type: 'captcha'
  /** The name of the field that contains the phone number for the verification code. */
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
  /** Renders the whole field. */
  customRender: (context: FormContext) => VNodeChild
}

export type AuthField = InputField | CaptchaField | CheckboxField | SlotField
