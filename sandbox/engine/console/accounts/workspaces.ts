/*
 * Lists the workspaces of a user, switches between them and reports which modules the current one
 * includes. The account comes from the session or, during sign-in, from a temporary token. Signing
 * in and switching both use the same ownership check before they save a session.
 */
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Row } from '../../base/table'
import { MODULES, type Workspace } from '../../state/rows/workspace'
import { saveSession } from '../../state/session'
import type { State } from '../../state/state'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getAccountIdOfToken } from './temp-tokens'

export function getWorkspaceOfAccount(
  { workspaces }: State,
  accountId: string,
  workspaceId: string,
): Row<Workspace> {
  // Both ids have to match, so another user's workspace causes the same error as one that doesn't
  // exist.
  const workspace = workspaces.find((row) => row.id === workspaceId && row.accountId === accountId)
  if (workspace) return workspace
  throw new Failure(t('该空间不存在或无权进入', 'This workspace is not open to you'))
}

export const workspaceRequests: ConsoleRequestGroup = ({ get, post }, engine) => {
  const { state } = engine

  // Returns the workspaces of a user. During sign-in, there is no session yet, so the request contains a
  // temporary token that identifies the user.
  get('/api/rpa-auth/tenant/list', (args) => {
    const token = args.optionalText('tempToken')
    const accountId = token ? getAccountIdOfToken(state, token) : engine.session().accountId
    return state.workspaces
      .where((workspace) => workspace.accountId === accountId)
      .map(({ id, name, tenantType }) => ({ id, name, tenantType }))
  })
  post('/api/rpa-auth/tenant/switch', (args) => {
    const { accountId } = engine.session()
    const { id } = getWorkspaceOfAccount(state, accountId, args.text('tenantId'))
    // Offline, the request still checks the workspace, but the session keeps the previous one.
    if (!engine.isOffline) saveSession(state, { accountId, workspaceId: id })
  })
  get('/api/rpa-auth/user/entitlement', () => {
    const { modules } = state.workspaces.get(engine.session().workspaceId)
    // Modules that the workspace lacks are listed as false rather than left out, so the client
    // gets the same keys for each workspace.
    return Object.fromEntries(MODULES.map((module) => [module, modules.includes(module)]))
  })
}
