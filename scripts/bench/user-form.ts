import type { Budget } from './row.ts'
import { scriptSize } from './page-load.ts'

const option = JSON.stringify({ key: 'Dialog.select_time_box', time_type: 'time', outputkey: 'day' })

export const userFormScripts: Budget = {
  name: "the scripts of a robot's form window",
  limit: 350,
  measure: () =>
    scriptSize({ address: `userform.html?${new URLSearchParams({ option })}`, awaited: 'footer button' }),
}
