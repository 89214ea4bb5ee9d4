/** The parts of the client. A workspace may offer only some of them to the user. */
export const MODULES = ['moduleDesigner', 'moduleExecutor', 'moduleConsole', 'moduleMarket'] as const

export type Module = (typeof MODULES)[number]

export interface Workspace {
  accountId: string
  name: string
  /**
   * The kind of the workspace. For the workspace of an organisation, the name of its plan follows after
   * `enterprise_`.
   */
  tenantType: 'personal' | 'professional' | `enterprise_${string}`
  modules: Module[]
}
