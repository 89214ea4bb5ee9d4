import type { AuthFormData } from './auth-field'
import type { AuthFormConfig } from './auth-form-config'

/** A record with all fields of a form: their initial values, else empty ones. */
export function createFormData({ fields }: AuthFormConfig, initial: AuthFormData = {}): AuthFormData {
  const given: Partial<Record<string, string | boolean>> = initial
  return Object.fromEntries(
    fields.map(({ key, type }) => [key, given[key] ?? (type === 'checkbox' ? false : '')]),
  )
}
