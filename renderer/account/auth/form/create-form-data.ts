import type { AuthFormData } from './auth-field'
import type { AuthFormConfig } from './auth-form-config'

/**
 * Creates the object in which a form stores the values of its fields. Fields without an initial value are
 * empty.
 */
export function createFormData({ fields }: AuthFormConfig, initial: AuthFormData = {}): AuthFormData {
  const given: Partial<Record<string, string | boolean>> = initial
  return Object.fromEntries(
    fields.map(({ key, type }) => [key, given[key] ?? (type === 'checkbox' ? false : '')]),
  )
}
