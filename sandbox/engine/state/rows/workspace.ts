/** The groups of pages that a workspace may have. */
export const MODULES = ['moduleDesigner', 'moduleExecutor', 'moduleConsole', 'moduleMarket'] as const

export type Module = (typeof MODULES)[number]

export interface Workspace {
  accountId: string
  name: string
  /** Those of enterprises name their plan behind `enterprise_`. */
  tenantType: 'personal' | 'professional' | `enterprise_${string}`
  modules: Module[]
}
