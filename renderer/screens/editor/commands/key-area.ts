import { findKey } from 'es-toolkit'

const areaSelectors = {
  /**
   * The flow. Buttons and menus with the class `editor-tool` belong to it, so that its shortcuts still work
   * after a click there.
   */
  flow: '#listwrapper, .editor-tool',
  search: '[role=search]',
  /** The bottom panel, and the menus and dialogs that its spreadsheet adds elsewhere in the page. */
  bottomPanel: '.bottom-panel, [class*="univer-"]',
  drawer: '.ant-drawer',
}

type KeyArea = keyof typeof areaSelectors

/**
 * Menus, popups and dialogs. Clicks inside them are ignored, so the area from which they were opened is still
 * the last used one.
 */
const POPUPS = [
  '.ant-dropdown, .ant-popover, .ant-select-dropdown, .ant-picker-dropdown',
  '.ant-modal-root, .ant-drawer:not(.no-mask)',
].join()

let lastUsedArea: KeyArea | undefined

/**
 * Whether the user's last click or focus was in one of these areas. The clicked element may have been removed
 * since.
 */
export const isLastUsedArea = (...areas: KeyArea[]) =>
  lastUsedArea !== undefined && areas.includes(lastUsedArea)

/**
 * Whether the undo shortcut belongs to another part of the editor than the flow: to a drawer, or to a tab of
 * the bottom panel with its own undo history.
 */
export const isUndoForOtherArea = () =>
  isLastUsedArea('drawer') ||
  (isLastUsedArea('bottomPanel') && document.querySelector('.bottom-panel[data-own-history]') !== null)

/**
 * Called when a flow appears. The shortcuts of the flow then work without a click, unless the user has just
 * clicked in another area.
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
