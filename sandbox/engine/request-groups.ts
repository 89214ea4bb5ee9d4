import { accountRequests } from './console/accounts/accounts'
import { apiKeyRequests } from './console/accounts/api-keys'
import { signInRequests } from './console/accounts/sign-in'
import { verificationCodeRequests } from './console/accounts/verification-codes'
import { workspaceRequests } from './console/accounts/workspaces'
import { agentWorkflowRequests } from './console/ai/agent-workflows'
import { feedbackRequests } from './console/ai/feedback'
import { modelRequests } from './console/ai/model'
import { componentUseRequests } from './console/components/component-uses'
import { componentRequests } from './console/components/components'
import { atomRequests } from './console/design/atoms'
import { elementRequests } from './console/design/elements'
import { globalRequests } from './console/design/globals'
import { moduleRequests } from './console/design/modules'
import { parameterRequests } from './console/design/parameters'
import { processRequests } from './console/design/processes'
import { requirementRequests } from './console/design/requirements'
import { smartComponentRequests } from './console/design/smart-components'
import { sharedRequests } from './console/files/shared'
import { uploadRequests } from './console/files/uploads'
import { applicationRequests } from './console/market/applications'
import { marketAppRequests } from './console/market/apps'
import { deploymentRequests } from './console/market/deployments'
import { inviteLinkRequests } from './console/market/invite-links'
import { marketMemberRequests } from './console/market/members'
import { noticeRequests } from './console/market/notices'
import { releaseRequests } from './console/market/releases'
import { marketTeamRequests } from './console/market/teams'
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
import type { LocalRequestGroup } from './local/local-request-group'
import { autoStartRequests } from './local/machine/auto-start'
import { browserPluginRequests } from './local/machine/browser-plugins'
import { clipboardRequests } from './local/machine/clipboard'
import { contractCheckRequests } from './local/machine/contract-check'
import { credentialRequests } from './local/machine/credentials'
import { recordingRequests } from './local/machine/recordings'
import { workFileRequests } from './local/machine/work-files'
import { pickerRequests } from './local/picker/picker'
import { languageRequests } from './local/python/language-requests'
import { packageRequests } from './local/python/package-requests'
import { codeToMetaRequests } from './local/python/code-to-meta'
import { dataTableRequests } from './local/runs/data-tables'
import { executorRequests } from './local/runs/run-requests'
import { taskQueueRequests } from './local/triggers/queue-requests'
import { triggerRequests } from './local/triggers/trigger-requests'
import { catalogue } from './samples/atoms/catalogue'

/**
 * All requests that the sandbox engine answers. To add a group of requests, create a file in `local/` or
 * `console/`, and add its export to this list.
 */
export const requestGroups: LocalRequestGroup[] = [
  // Requests that a real engine answers itself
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
  codeToMetaRequests,
  packageRequests,
  languageRequests,
  // Requests that a real engine forwards to the remote server
  signInRequests,
  verificationCodeRequests,
  accountRequests,
  workspaceRequests,
  apiKeyRequests,
  designRobotRequests,
  executeRobotRequests,
  robotVersionRequests,
  robotDetailRequests,
  robotToolRequests,
  applicationRequests,
  marketAppRequests,
  deploymentRequests,
  inviteLinkRequests,
  marketMemberRequests,
  noticeRequests,
  releaseRequests,
  marketTeamRequests,
  processRequests,
  moduleRequests,
  parameterRequests,
  atomRequests(catalogue),
  componentRequests,
  componentUseRequests,
  sharedRequests,
  agentWorkflowRequests,
  modelRequests,
  feedbackRequests,
  elementRequests,
  globalRequests,
  requirementRequests,
  smartComponentRequests,
  taskRequests,
  mailAccountRequests,
  taskRecordRequests,
  robotRecordRequests,
  recordLogRequests,
  uploadRequests,
]
