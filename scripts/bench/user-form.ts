/*
 * Limits the scripts of the form window to 350 compressed kilobytes, with the form's option passed
 * as JSON in the page's address.
 */
import type { SizeLimit } from './benchmark.ts'
import { measureScriptSize } from './page-load.ts'

const option = JSON.stringify({ key: 'Dialog.select_time_box', time_type: 'time', outputkey: 'day' })

export const userFormScripts: SizeLimit = {
  name: "the scripts of a robot's form window",
  limit: 350,
  measure: () =>
    measureScriptSize({
      address: `userform.html?${new URLSearchParams({ option })}`,
      awaited: 'footer button',
    }),
}
