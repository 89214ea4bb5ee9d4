/*
 * Returns the stored agent workflows page by page, with each `id` renamed to `flowId`, the name
 * used in the response.
 */
import { selectPage } from '../../http/select-page'
import type { ConsoleRequestGroup } from '../console-request-group'

export const agentWorkflowRequests: ConsoleRequestGroup = ({ get }, { state: { agentWorkflows } }) => {
  get('/api/rpa-openapi/workflows/get-velora', (args) =>
    selectPage(
      agentWorkflows.all().map(({ id, name, authId, inputs }) => ({ flowId: id, name, authId, inputs })),
      args,
    ),
  )
}
