declare module 'vue-router' {
  interface RouteMeta {
    /** Whether the title bar of the main window has a tab for this route. */
    show?: boolean
    /** Whether the user can open this route only with a permission. */
    permission?: boolean
    /**
     * The name of the permission that the user needs for this route. By default, this is the name of the
     * route.
     */
    resource?: string
    /** The picture in the banner of the home screen. */
    illustration?: 'robot1' | 'robot2'
    /**
     * If false, the close button of the window doesn't ask whether to quit the client. Instead, it saves the
     * open robot and returns to the previous screen.
     */
    closeConfirm?: boolean
    /** The name of the top-level route whose child routes are listed in the side menu. */
    group?: string
    /** The icon of the route in the side menu. */
    iconPark?: string
    /** Whether to leave this route out of the side menu. */
    notMenu?: boolean
  }
}

/**
 * The names of the routes in the main window. Most names are also the translation key of the route's label.
 */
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
