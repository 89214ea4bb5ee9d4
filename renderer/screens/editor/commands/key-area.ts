import { findKey } from 'es-toolkit'

const areas = {
  /** With the buttons and menus that leave its keys in force. */
  flow: '#listwrapper, .editor-tool',
  search: '[role=search]',
  /** With the menus and boxes that its spreadsheet opens elsewhere in the page. */
  bottomPanel: '.bottom-panel, [class*="univer-"]',
  drawer: '.ant-drawer',
}

type KeyArea = keyof typeof areas

/** They belong to the area from which they were opened. */
const LAYERS = [
  '.ant-dropdown, .ant-popover, .ant-select-dropdown, .ant-picker-dropdown',
  '.ant-modal-root, .ant-drawer:not(.no-mask)',
].join()

let current: KeyArea | undefined

/** Whether the user has last clicked or focused something there: what that was may have gone since. */
export const isKeyArea = (...wanted: KeyArea[]) => current !== undefined && wanted.includes(current)

/** Whether undo would mean something else than the flow. What the panel below shows may have changed since the click. */
export const isBesideHistory = () =>
  isKeyArea('drawer') ||
  (isKeyArea('bottomPanel') && document.querySelector('.bottom-panel[data-own-history]') !== null)

/** For a flow that comes to be shown: whoever has opened it goes on in it, unless a panel was used for that. */
export function offerKeysToFlow(): void {
  current ??= 'flow'
}

for (const type of ['pointerdown', 'focusin']) {
  addEventListener(
    type,
    ({ target }) => {
      if (!(target instanceof Element) || target.closest(LAYERS)) return
      current = findKey(areas, (selector) => target.closest(selector) !== null)
    },
    { capture: true },
  )
}
