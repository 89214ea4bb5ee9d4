import type { TextKey } from '@/foundation/i18n/i18n'

const grey = '#a5a4ac'
const red = '#ec483e'
const blue = 'var(--color-primary)'
const green = '#2fcb64'
const yellow = '#eccd00'
const orange = '#f39d09'

interface Status {
  color: string
  text?: TextKey
}

export const statusTypes = {
  // Status of a task.
  success: { color: green, text: 'common.planCompleted' },
  exe_error: { color: red, text: 'common.executionFailed' },
  cancel: { color: yellow, text: 'common.planAborted' },
  start_error: { color: grey, text: 'common.startFailed' },
  executing: { color: blue, text: 'common.executing' },
  // Status of a robot's run.
  robotSuccess: { color: green, text: 'common.success' },
  robotFail: { color: red, text: 'common.fail' },
  robotCancel: { color: yellow, text: 'common.robotCancel' },
  robotExecute: { color: blue, text: 'common.robotExecute' },
  canceling: { color: blue, text: 'record.canceling' },

  publish: { color: green, text: 'common.released' },
  unpublish: { color: orange, text: 'common.unpublished' },
  enable: { color: yellow, text: 'common.enable' },
  updated: { color: green, text: 'common.updated' },
  unupdated: { color: grey, text: 'common.unupdated' },
  // Status of a robot in the list of robots to edit.
  editing: { color: blue, text: 'common.editing' },
  published: { color: green, text: 'common.released' },
  shared: { color: green, text: 'common.published' },
  locked: { color: grey, text: 'common.locked' },

  default: { color: grey },
} satisfies Record<string, Status>

/**
 * Returns the colour and the label of a status. Returns undefined if the remote server has sent an unknown
 * status.
 */
export function getStatusColorAndLabel(type: string): Status | undefined {
  return Object.entries<Status>(statusTypes).find(([key]) => key === (type || 'default'))?.[1]
}
