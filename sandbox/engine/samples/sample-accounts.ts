/*
 * Fills the state with accounts for trying out how users sign in, and with the workspaces that
 * these can enter. An account is added before its workspaces, because each workspace row carries
 * the account's id. Both exported functions return a session in the personal workspace of the
 * account they are about.
 */
import { hashPassword } from '../base/password'
import type { Session } from '../state/rows/session'
import type { Module, Workspace } from '../state/rows/workspace'
import { OFFLINE_SESSION } from '../state/session'
import type { State } from '../state/state'
import { addPersonalWorkspace } from '../state/workspaces'
import { colleagueAccount, demoAccount } from './demo-account'

const everything: Module[] = ['moduleDesigner', 'moduleExecutor', 'moduleConsole', 'moduleMarket']

/**
 * Shared by the demo account and the colleague. Each gets a row of its own, so equal name and type
 * are what make the two rows look like one organisation.
 */
const enterprise = { name: '东方贸易', tenantType: 'enterprise_standard', modules: everything } as const

/**
 * Covers some, all and none of the modules. `accountId` is left out here and filled in when the
 * rows are added.
 */
const sharedWorkspaces: Omit<Workspace, 'accountId'>[] = [
  { name: '专业空间', tenantType: 'professional', modules: ['moduleExecutor', 'moduleMarket'] },
  enterprise,
  { name: '北山科技（未开通）', tenantType: 'enterprise_standard', modules: [] },
]

function addAccount(state: State, loginName: string, phone: string, name: string, mustResetPassword = false) {
  // Every account added here gets the demo password, whatever its phone number.
  const passwordHash = hashPassword(demoAccount.password)
  return state.accounts.add({ loginName, phone, name, passwordHash, mustResetPassword }).id
}

function addOfflineAccount({ accounts, workspaces }: State): void {
  // The ids are fixed by `OFFLINE_SESSION`, so that this session finds its account and workspace.
  const { accountId, workspaceId } = OFFLINE_SESSION
  const nobody = { phone: '', name: '', passwordHash: '', mustResetPassword: false }
  accounts.put({ id: accountId, loginName: 'local', ...nobody })
  workspaces.put({
    id: workspaceId,
    accountId,
    name: '本地空间',
    tenantType: 'personal',
    modules: everything,
  })
}

/**
 * Adds the demo account, and one account for each special case of signing in, such as an expired password.
 * Returns a session of the demo account.
 */
export function addSampleAccounts(state: State): Session {
  const demo = addAccount(state, 'demo', demoAccount.phone, '演示用户')
  const personal = addPersonalWorkspace(state, demo)
  for (const workspace of sharedWorkspaces) state.workspaces.add({ accountId: demo, ...workspace })

  addPersonalWorkspace(state, addAccount(state, 'expired', '13800000001', '密码过期用户', true))
  // Gets no workspace at all, not even a personal one.
  addAccount(state, 'nospace', '13800000002', '无空间用户')
  addOfflineAccount(state)
  return { accountId: demo, workspaceId: personal.id }
}

/**
 * Adds another account, which belongs to the same organisation as the demo account. Returns a session of the
 * new account.
 */
export function addColleagueAccount(state: State): Session {
  const accountId = addAccount(state, 'colleague', colleagueAccount.phone, '李明')
  const personal = addPersonalWorkspace(state, accountId)
  state.workspaces.add({ accountId, ...enterprise })
  return { accountId, workspaceId: personal.id }
}
