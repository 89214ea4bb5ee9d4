import { accountRequests } from './console/accounts/accounts'
import { signInRequests } from './console/accounts/sign-in'
import { verificationCodeRequests } from './console/accounts/verification-codes'
import { workspaceRequests } from './console/accounts/workspaces'
import { agentWorkflowRequests } from './console/ai/agent-workflows'
import { componentUseRequests } from './console/components/component-uses'
import { atomRequests } from './console/design/atoms'
import { elementRequests } from './console/design/elements'
import { globalRequests } from './console/design/globals'
import { moduleRequests } from './console/design/modules'
import { parameterRequests } from './console/design/parameters'
import { processRequests } from './console/design/processes'
import { requirementRequests } from './console/design/requirements'
import { sharedRequests } from './console/files/shared'
import { uploadRequests } from './console/files/uploads'
import { releaseCheckRequests } from './console/market/release-checks'
import { designRobotRequests } from './console/robots/design-robots'
import { executeRobotRequests } from './console/robots/execute-robots'
import { robotDetailRequests } from './console/robots/robot-details'
import { robotToolRequests } from './console/robots/robot-tools'
import { robotVersionRequests } from './console/robots/robot-versions'
import { recordLogRequests } from './console/records/record-logs'
import { robotRecordRequests } from './console/records/robot-records'
import { taskRecordRequests } from './console/records/task-records'
import { mailAccountRequests } from './console/tasks/mail-accounts'
import { taskRequests } from './console/tasks/tasks'
import type { LocalFamily } from './local/family'
import { autoStartRequests } from './local/machine/auto-start'
import { browserPluginRequests } from './local/machine/browser-plugins'
import { clipboardRequests } from './local/machine/clipboard'
import { contractCheckRequests } from './local/machine/contract-check'
import { credentialRequests } from './local/machine/credentials'
import { recordingRequests } from './local/machine/recordings'
import { workFileRequests } from './local/machine/work-files'
import { pickerRequests } from './local/picker/picker'
import { installedPackageRequests } from './local/python/installed-packages'
import { dataTableRequests } from './local/runs/data-tables'
import { executorRequests } from './local/runs/run-requests'
import { taskQueueRequests } from './local/triggers/queue-requests'
import { triggerRequests } from './local/triggers/trigger-requests'
import { catalogue } from './samples/atoms/catalogue'

/** All that the service answers: a new family is a file in `local/` or `console/` and a line here. */
export const requestFamilies: LocalFamily[] = [
  // The engine on this machine
  pickerRequests,
  executorRequests,
  credentialRequests,
  workFileRequests,
  recordingRequests,
  clipboardRequests,
  contractCheckRequests,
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
  designRobotRequests,
  executeRobotRequests,
  robotVersionRequests,
  robotDetailRequests,
  robotToolRequests,
  releaseCheckRequests,
  processRequests,
  moduleRequests,
  parameterRequests,
  atomRequests(catalogue),
  componentUseRequests,
  sharedRequests,
  agentWorkflowRequests,
  elementRequests,
  globalRequests,
  requirementRequests,
  taskRequests,
  mailAccountRequests,
  taskRecordRequests,
  robotRecordRequests,
  recordLogRequests,
  uploadRequests,
]
