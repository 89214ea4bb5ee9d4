/*
 * Compares how soon an `input` is visible on the sign-in page and on a bare form, and limits the
 * sign-in page's scripts to 350 compressed kilobytes.
 */
import type { Benchmark, SizeLimit } from './benchmark.ts'
import { measureScriptSize, measureLoadTime } from './page-load.ts'

const form = { address: 'boot.html', awaited: 'input' }

export const signInForm: Benchmark = {
  name: "sign-in form / the component kit's bare form",
  limit: 1.5,
  measure: () => measureLoadTime(form),
  baseline: () => measureLoadTime({ ...form, address: 'bare-form.html' }),
}

export const signInScripts: SizeLimit = {
  name: "the sign-in page's scripts",
  limit: 350,
  measure: () => measureScriptSize(form),
}
