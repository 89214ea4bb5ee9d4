/** Keys for entries in the local storage. */
export const ELEMENTS_TREE_EXPANDED_KEYS = 'elements_tree_expanded_keys'
export const IMAGES_TREE_EXPANDED_KEYS = 'images_tree_expanded_keys'
export const PROCESS_OPEN_KEYS = 'process_open_keys'
export const CLOSE_UPDATE_MODAL_VERSION = 'close_update_modal_version'

/** Sizes of the editor's panels and of the home screen's side menu, in pixels. */
export const BOTTOM_PANEL_COLLAPSED_HEIGHT = 48
export const BOTTOM_PANEL_HEIGHT = 251
export const LEFT_PANEL_COLLAPSED_WIDTH = 40
export const LEFT_PANEL_MIN_WIDTH = 200
export const LEFT_PANEL_WIDTH = 240
export const HOME_MENU_WIDTH = 280

/** Path of the documentation on the remote server, where users read it with their web browser. */
export const DOCS_PATH = '/docs/'

export const DEFAULT_PAGINATION = {
  hideOnSinglePage: true,
  pageSize: 10,
  pageSizeOptions: ['10'],
}
