declare module 'vue-router' {
  interface RouteMeta {
    /** The home frame's header offers this group as a tab. */
    show?: boolean
    /** The route's resource must be granted. */
    permission?: boolean
    /** The resource to check; the route's name when absent. */
    resource?: string
    /** Banner picture of the home frame. */
    illustration?: 'robot1' | 'robot2'
    /** False: closing the window saves the open robot and goes back, instead of asking. */
    closeConfirm?: boolean
    /** Name of the top-level route whose children the side menu lists. */
    group?: string
    /** Icon of the side-menu item. */
    iconPark?: string
    /** Left out of the side menu. */
    notMenu?: boolean
  }
}

/** Names of the main page's routes; each is also the message key of the route's label. */
export const ARRANGE = 'arrange'
export const EDITORPAGE = 'editorPage'
export const SMARTCOMPONENT = 'smartComponent'
export const DESIGNER = 'designer'
export const PROJECTMANAGEMENT = 'projectManagement'
export const PROJECTCREATED = 'projectCreated'
export const PROJECTMARKET = 'projectMarket'
export const COMPONENTMANAGEMENT = 'componentManagement'
export const COMPONENTCREATED = 'componentCreated'
export const ACTUATOR = 'actuator'
export const ROBOTLIST = 'robots'
export const TASKLIST = 'scheduleTasks'
export const EXCUTELIST = 'executionRecords'
export const APPLICATIONMARKET = 'applicationMarket'
export const TEAMMARKETS = 'teamMarkets'
export const TEAMMARKETMANAGE = 'teamMarketManage'
export const APPLICATION = 'application'
