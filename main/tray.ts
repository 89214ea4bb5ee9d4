/*
 * Keeps the tray icon's menu and its reaction to clicks in step with the client's mode. Every
 * change of mode goes through `changeTray`, which stores the mode for the click handler and builds
 * a new menu. Menu entries that end a task or the mode first ask for confirmation, then change the
 * tray and send a message to the page.
 */
import { app, dialog, Menu, Tray, type MenuItemConstructorOptions } from 'electron'
import type { TrayMode, TrayStatus } from '@common/app'
import { deliver } from './messages'
import { APP_ICON_PATH } from './paths'
import { getMainWindow } from './window-stack'

let tray: Tray | undefined
let scheduling_mode = false

function showMainWindow(): void {
  const window = getMainWindow()
  if (!window) return
  // First, since showing a minimised window would undo that it was maximised.
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
}

async function isConfirmed(title: string, message: string): Promise<boolean> {
  const window = getMainWindow()
  if (!window) return false
  // Closing the dialog without a choice yields `cancelId`, which is 1, so only the first button
  // confirms.
  const { response } = await dialog.showMessageBox(window, {
    type: 'warning',
    title,
    message,
    buttons: ['确定', '取消'],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  })
  return response === 0
}

async function abortTask(): Promise<void> {
  if (!(await isConfirmed('中止任务', '是否确认中止当前任务？'))) return
  // The menu changes at once, without waiting for the page to report that the task has stopped.
  changeTray('scheduling', 'idle')
  deliver('stop_task', {})
}

async function leaveSchedulingMode(): Promise<void> {
  const warning = '退出后控制台无法下发任务到本机，当前的调度任务同时取消，请确认。'
  if (!(await isConfirmed('退出调度模式', warning))) return
  changeTray('normal')
  deliver('exit_scheduling_mode', {})
  // The window is looked up again, because it may have been closed while the dialog was open.
  getMainWindow()?.show()
}

function menuEntries(mode: TrayMode, status?: TrayStatus): MenuItemConstructorOptions[] {
  switch (mode) {
    case 'normal':
      return [
        { label: '显示', click: showMainWindow },
        { label: '隐藏', click: () => getMainWindow()?.hide() },
        { label: '退出', click: () => app.quit() },
      ]
    case 'scheduling':
      // This entry has no click handler and only displays the state. A missing status counts as
      // idle.
      return [
        { label: status === 'busy' ? '调度模式（运行中）' : '调度模式（空闲）' },
        ...(status === 'busy' ? [{ label: '中止当前任务', click: abortTask }] : []),
        { label: '退出调度模式', click: leaveSchedulingMode },
        { label: '退出 Quorvix', click: () => app.quit() },
      ]
    default:
      return []
  }
}

/** In scheduling mode the main window is hidden, and the tray's menu is the only way back to it. */
export function changeTray(mode: TrayMode, status?: TrayStatus): void {
  // Stored even if there is no tray yet. In that case no menu is set.
  scheduling_mode = mode === 'scheduling'
  tray?.setContextMenu(Menu.buildFromTemplate(menuEntries(mode, status)))
}

function toggleMainWindow(): void {
  const window = getMainWindow()
  // In scheduling mode a click must not bring the window back, since that would bypass the
  // confirmation in `leaveSchedulingMode`.
  if (!window || scheduling_mode) return
  // A minimised window can still count as visible, so both states are checked. Otherwise a click
  // could minimise it again instead of restoring it.
  if (window.isVisible() && !window.isMinimized()) window.minimize()
  else showMainWindow()
}

export function createTray(): void {
  tray = new Tray(APP_ICON_PATH)
  tray.setToolTip('Quorvix')
  tray.on('click', toggleMainWindow)
  changeTray('normal')
}
