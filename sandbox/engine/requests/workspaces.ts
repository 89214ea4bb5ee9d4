/*
 * Lists the workspaces of an account, switches between them, and reports which groups of pages the
 * current one has. The account comes from the session, or from a temporary token while the user is
 * still signing in. Switching stores the chosen workspace in the session, where the entitlement
 * request finds it again.
 */
import { Failure } from '../failure'
import type { RequestFamily } from '../service'
import { requireSession, saveSession } from '../session'
import type { State } from '../state'
import type { Row } from '../table'
import { accountOfToken } from '../temp-tokens'

/** The groups of pages that a workspace may have. */
const MODULES = ['moduleDesigner', 'moduleExecutor', 'moduleConsole', 'moduleMarket'] as const

/**
 * Derived from the list, so a module added there is at once a valid type and part of the
 * entitlement answer.
 */
export type Module = (typeof MODULES)[number]

export interface Workspace {
  accountId: string
  name: string
  /** Those of enterprises name their plan behind `enterprise_`. */
  tenantType: 'personal' | 'professional' | `enterprise_${string}`
  modules: Module[]
}

export function addPersonalWorkspace({ workspaces }: State, accountId: string): void {
  const modules: Module[] = ['moduleDesigner', 'moduleExecutor', 'moduleMarket']
  workspaces.add({ accountId, name: '个人空间', tenantType: 'personal', modules })
}

/**
 * Looks for id and owner together, so a foreign workspace gives the same error as one that does
 * not exist.
 */
export function workspaceOf({ workspaces }: State, accountId: string, id: string): Row<Workspace> {
  const workspace = workspaces.find((row) => row.id === id && row.accountId === accountId)
  if (workspace) return workspace
  throw new Failure({ 'zh-CN': '该空间不存在或无权进入', 'en-US': 'This workspace is not open to you' })
}

export const workspaceRequests: RequestFamily = ({ get, post }, engine) => {
  const { state } = engine

  // The user who is signing in chooses by a token, the one who has signed in needs none.
  get('/api/rpa-auth/tenant/list', (args) => {
    const token = args.optional('tempToken')
    // An empty token counts as none, and then a session is required.
    const accountId = token ? accountOfToken(state, token) : requireSession(engine).accountId
    return state.workspaces
      .where((workspace) => workspace.accountId === accountId)
      .map(({ id, name, tenantType }) => ({ id, name, tenantType }))
  })
  post('/api/rpa-auth/tenant/switch', (args) => {
    const { accountId } = requireSession(engine)
    const { id } = workspaceOf(state, accountId, args.text('tenantId'))
    // Offline, the id is still checked above, but the session is not saved.
    if (!engine.isOffline) saveSession(state, { accountId, workspaceId: id })
  })
  get('/api/rpa-auth/user/entitlement', () => {
    const { modules } = state.workspaces.get(requireSession(engine).workspaceId)
    // Names every module, also the missing ones: a personal workspace gets false for
    // `moduleConsole` and true for the other three.
    return Object.fromEntries(MODULES.map((module) => [module, modules.includes(module)]))
  })
}
