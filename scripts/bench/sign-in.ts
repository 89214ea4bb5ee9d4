import type { Benchmark, Budget } from './row.ts'
import { scriptSize, timeToShow } from './page-load.ts'

const form = { address: 'boot.html', awaited: 'input' }

export const signInForm: Benchmark = {
  name: "sign-in form / the component kit's bare form",
  limit: 1.5,
  measure: () => timeToShow(form),
  baseline: () => timeToShow({ ...form, address: 'bare-form.html' }),
}

export const signInScripts: Budget = {
  name: "the sign-in page's scripts",
  limit: 350,
  measure: () => scriptSize(form),
}
