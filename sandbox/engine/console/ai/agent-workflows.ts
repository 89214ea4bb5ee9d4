import { pageOf } from '../../http/paging'
import type { ConsoleFamily } from '../family'

export const agentWorkflowRequests: ConsoleFamily = ({ get }, { state: { agentWorkflows } }) => {
  get('/api/rpa-openapi/workflows/get-velora', (args) =>
    pageOf(
      agentWorkflows.all().map(({ id, name, authId, inputs }) => ({ flowId: id, name, authId, inputs })),
      args,
    ),
  )
}
