/** The parts of the client. A workspace may offer only some of them to the user. */
export const MODULES = ['moduleDesigner', 'moduleExecutor', 'moduleConsole', 'moduleMarket'] as const

export type Module = (typeof MODULES)[number]

export interface Workspace {
  accountId: string
  name: string
  /**
   * The kind of the workspace. If the workspace belongs to an organisation, the text after `enterprise_` is
   * the name of the subscription, such as `standard`.
   */
  tenantType: 'personal' | 'professional' | `enterprise_${string}`
  modules: Module[]
}
