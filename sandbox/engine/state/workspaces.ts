/*
 * Stores a personal workspace for an account.
 */
import type { Row } from '../base/table'
import type { Module, Workspace } from './rows/workspace'
import type { State } from './state'

/**
 * Doesn't look for an existing one, so a second call for the same account adds a second row.
 */
export function addPersonalWorkspace({ workspaces }: State, accountId: string): Row<Workspace> {
  const modules: Module[] = ['moduleDesigner', 'moduleExecutor', 'moduleMarket']
  return workspaces.add({ accountId, name: '个人空间', tenantType: 'personal', modules })
}
