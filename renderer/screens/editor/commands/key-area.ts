import { findKey } from 'es-toolkit'

const areaSelectors = {
  /**
   * The list of the flow's actions. Buttons and menus with the class `editor-tool` count as part of this
   * list, so that its keyboard shortcuts still work after a click on them.
   */
  flow: '#listwrapper, .editor-tool',
  search: '[role=search]',
  /**
   * The bottom panel. The menus and dialogs of its spreadsheet are outside the panel, but count as part of
   * it.
   */
  bottomPanel: '.bottom-panel, [class*="univer-"]',
  drawer: '.ant-drawer',
}

type KeyArea = keyof typeof areaSelectors

/**
 * Menus, popups and dialogs. A click in one of them doesn't change `lastUsedArea`. So after it was closed,
 * the shortcuts work in the same area as before.
 */
const POPUPS = [
  '.ant-dropdown, .ant-popover, .ant-select-dropdown, .ant-picker-dropdown',
  '.ant-modal-root, .ant-drawer:not(.no-mask)',
].join()

let lastUsedArea: KeyArea | undefined

/**
 * Whether the user has last clicked or focused something in one of these areas of the editor. Also works if
 * the clicked element has been removed from the page, like a row that the user has deleted.
 */
export const isLastUsedArea = (...areas: KeyArea[]): boolean =>
  lastUsedArea !== undefined && areas.includes(lastUsedArea)

/**
 * Whether the undo shortcut must not change the flow, because the user is working in a drawer or in a tab of
 * the bottom panel that has its own undo history.
 */
export const isUndoHandledOutsideFlow = (): boolean =>
  isLastUsedArea('drawer') ||
  (isLastUsedArea('bottomPanel') && document.querySelector('.bottom-panel[data-own-history]') !== null)

/**
 * Called when a flow is displayed. Enables the keyboard shortcuts of the flow, so that the user doesn't have
 * to click the flow first. Has no effect if the user has already clicked in another area.
 */
export function enableFlowShortcuts(): void {
  lastUsedArea ??= 'flow'
}

for (const type of ['pointerdown', 'focusin']) {
  addEventListener(
    type,
    ({ target }) => {
      if (!(target instanceof Element) || target.closest(POPUPS)) return
      lastUsedArea = findKey(areaSelectors, (selector) => target.closest(selector) !== null)
    },
    { capture: true },
  )
}
