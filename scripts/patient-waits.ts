import { inject, vi } from 'vitest'

declare module 'vitest' {
  interface ProvidedContext {
    patience: number
  }
}

// Left to themselves these give up after a second, and no setting changes that.
const { waitFor, waitUntil } = vi
vi.waitFor = (check, options = inject('patience')) => waitFor(check, options)
vi.waitUntil = (check, options = inject('patience')) => waitUntil(check, options)
