import { accountRequests } from './console/accounts/accounts'
import { signInRequests } from './console/accounts/sign-in'
import { verificationCodeRequests } from './console/accounts/verification-codes'
import { workspaceRequests } from './console/accounts/workspaces'
import { elementRequests } from './console/design/elements'
import { globalRequests } from './console/design/globals'
import { moduleRequests } from './console/design/modules'
import { processRequests } from './console/design/processes'
import { requirementRequests } from './console/design/requirements'
import { uploadRequests } from './console/files/uploads'
import { taskRecordRequests } from './console/tasks/task-records'
import { taskRequests } from './console/tasks/tasks'
import type { LocalFamily } from './local/family'
import { autoStartRequests } from './local/machine/auto-start'
import { browserPluginRequests } from './local/machine/browser-plugins'
import { clipboardRequests } from './local/machine/clipboard'
import { credentialRequests } from './local/machine/credentials'
import { workFileRequests } from './local/machine/work-files'
import { pickerRequests } from './local/picker/picker'
import { installedPackageRequests } from './local/python/installed-packages'
import { dataTableRequests } from './local/runs/data-tables'
import { executorRequests } from './local/runs/run-requests'
import { taskQueueRequests } from './local/triggers/queue-requests'
import { triggerRequests } from './local/triggers/trigger-requests'

/** All that the service answers: a new family is a file in `local/` or `console/` and a line here. */
export const requestFamilies: LocalFamily[] = [
  // The engine on this machine
  pickerRequests,
  executorRequests,
  credentialRequests,
  workFileRequests,
  clipboardRequests,
  autoStartRequests,
  triggerRequests,
  taskQueueRequests,
  browserPluginRequests,
  dataTableRequests,
  installedPackageRequests,
  // The console, which the engine relays
  signInRequests,
  verificationCodeRequests,
  accountRequests,
  workspaceRequests,
  processRequests,
  moduleRequests,
  elementRequests,
  globalRequests,
  requirementRequests,
  taskRequests,
  taskRecordRequests,
  uploadRequests,
]
