import { inject, vi } from 'vitest'

declare module 'vitest' {
  interface ProvidedContext {
    patience: number
  }
}

// By default, `vi.waitFor` and `vi.waitUntil` give up after one second, which is too early on a busy
// computer. Vitest has no setting for this time, so replace the functions.
const { waitFor, waitUntil } = vi
vi.waitFor = (check, options = inject('patience')) => waitFor(check, options)
vi.waitUntil = (check, options = inject('patience')) => waitUntil(check, options)
