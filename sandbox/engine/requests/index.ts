import type { RequestFamily } from '../service'
import { accountRequests } from './accounts'
import { autoStartRequests } from './auto-start'
import { browserPluginRequests } from './browser-plugins'
import { clipboardRequests } from './clipboard'
import { credentialRequests } from './credentials'
import { dataTableRequests } from './data-tables'
import { elementRequests } from './elements'
import { executorRequests } from './executor'
import { globalRequests } from './globals'
import { moduleRequests } from './modules'
import { pickerRequests } from './picker'
import { processRequests } from './processes'
import { requirementRequests } from './requirements'
import { signInRequests } from './sign-in'
import { taskQueueRequests } from './task-queue'
import { taskRecordRequests } from './task-records'
import { taskRequests } from './tasks'
import { triggerRequests } from './triggers'
import { uploadRequests } from './uploads'
import { verificationCodeRequests } from './verification-codes'
import { workFileRequests } from './work-files'
import { workspaceRequests } from './workspaces'

/** All that the service answers: a new family is a file beside these and a line here. */
export const requestFamilies: RequestFamily[] = [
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
