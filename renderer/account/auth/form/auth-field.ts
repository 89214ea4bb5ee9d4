import type { Rule } from '@/ui'
import type { VNodeChild } from 'vue'

export type TextKey =
  'name' | 'loginName' | 'phone' | 'password' | 'confirmPassword' | 'oldPassword' | 'newPassword' | 'captcha'
export type FlagKey = 'agreement' | 'remember'

/** What the account forms hold; each has some of these fields. */
export type AuthFormData = Partial<Record<TextKey, string> & Record<FlagKey, boolean>>

/** What the buttons and links of a form ask its screen for. */
export type FormEvent = 'submit' | 'switchToRegister' | 'switchToLogin' | 'forgotPassword' | 'modifyPassword'
export type HandleEvents = (event: FormEvent) => void

/** Handed to the drawing functions of a form. */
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
  /** Further settings of the control. */
  props?: { maxlength?: number }
}

export interface InputField extends TextField {
  type: 'input' | 'password'
}

export interface CaptchaField extends TextField {
  type: 'captcha'
  /** The field with the phone number that the code goes to. */
  relationKey: TextKey
  sendCaptcha: (phone: string) => Promise<void>
}

export interface CheckboxField extends BaseField {
  key: FlagKey
  type: 'checkbox'
  /** Draws the label. */
  customRender: (context: FormContext) => VNodeChild
}

export interface SlotField extends BaseField {
  key: FlagKey | 'tip'
  type: 'slot'
  /** Draws the whole field. */
  customRender: (context: FormContext) => VNodeChild
}

export type AuthField = InputField | CaptchaField | CheckboxField | SlotField
