import { app, dialog, Menu, Tray, type MenuItemConstructorOptions } from 'electron'
import type { TrayMode, TrayStatus } from '@common/app'
import { t } from '../base/language'
import { APP_ICON_PATH } from '../base/paths'
import { deliver } from './messages'
import { getMainWindow } from './window-stack'

let tray: Tray | undefined
let scheduling_mode = false
let currentEntries = () => menuEntries('normal')
/**
 * Shows the main window. `createTray` replaces this function by another one, which can also open the main
 * window again after the user has closed it.
 */
let showClient = showMainWindow

export function showMainWindow(): void {
  const window = getMainWindow()
  if (!window) return
  // Restore a minimised window before showing it. Otherwise a maximised window would lose its size.
  if (window.isMinimized()) window.restore()
  window.show()
  window.focus()
}

async function isConfirmed(title: string, message: string): Promise<boolean> {
  const window = getMainWindow()
  if (!window) return false
  const { response } = await dialog.showMessageBox(window, {
    type: 'warning',
    title,
    message,
    buttons: [t('确定', 'OK'), t('取消', 'Cancel')],
    defaultId: 0,
    cancelId: 1,
    noLink: true,
  })
  return response === 0
}

async function abortTask(): Promise<void> {
  const question = t('是否确认中止当前任务？', 'Stop the task that is running?')
  if (!(await isConfirmed(t('中止任务', 'Stop task'), question))) return
  deliver('stop_task', {})
}

async function leaveSchedulingMode(): Promise<void> {
  const warning = t(
    '退出后控制台无法下发任务到本机，当前的调度任务同时取消，请确认。',
    'The console will send no more tasks to this machine, and the running task will be cancelled.',
  )
  if (!(await isConfirmed(t('退出调度模式', 'Leave scheduling mode'), warning))) return
  deliver('exit_scheduling_mode', {})
  showMainWindow()
}

/**
 * Whether the main window displays the sign-in page. In scheduling mode, this window is hidden, so the tray
 * menu has to tell the user to sign in again.
 */
const isSignInDue = () => /^[^?#]*\/boot\.html/.test(getMainWindow()?.webContents.getURL() ?? '')

function taskEntries(status?: TrayStatus): MenuItemConstructorOptions[] {
  if (status !== 'busy') return [{ label: t('调度模式（空闲）', 'Scheduling mode (idle)') }]
  return [
    { label: t('调度模式（运行中）', 'Scheduling mode (running)') },
    { label: t('中止当前任务', 'Stop the running task'), click: abortTask },
  ]
}

function menuEntries(mode: TrayMode, status?: TrayStatus): MenuItemConstructorOptions[] {
  switch (mode) {
    case 'normal':
      return [
        { label: t('显示', 'Show'), click: () => showClient() },
        { label: t('隐藏', 'Hide'), click: () => getMainWindow()?.hide() },
        { label: t('退出', 'Quit'), click: () => app.quit() },
      ]
    case 'scheduling':
      return [
        ...taskEntries(status),
        ...(isSignInDue()
          ? [{ label: t('登录失效，请重新登录', 'Signed out: sign in again'), click: showMainWindow }]
          : []),
        { label: t('退出调度模式', 'Leave scheduling mode'), click: leaveSchedulingMode },
        { label: t('退出 Quorvix', 'Quit Quorvix'), click: () => app.quit() },
      ]
    default:
      return []
  }
}

export function updateTrayMenu(): void {
  tray?.setContextMenu(Menu.buildFromTemplate(currentEntries()))
}

/**
 * Sets the tray menu for the normal mode or for scheduling mode, in which the client only runs tasks of the
 * remote server. In scheduling mode, the main window is hidden. The user can show it again with this menu, or
 * by starting the client a second time.
 */
export function changeTray(mode: TrayMode, status?: TrayStatus): void {
  scheduling_mode = mode === 'scheduling'
  currentEntries = () => menuEntries(mode, status)
  updateTrayMenu()
}

export function removeTray(): void {
  tray?.destroy()
  tray = undefined
}

function toggleMainWindow(): void {
  if (scheduling_mode) return
  const window = getMainWindow()
  if (window?.isVisible() && !window.isMinimized()) window.minimize()
  else showClient()
}

export function createTray(show: () => void): void {
  showClient = show
  tray = new Tray(APP_ICON_PATH)
  tray.setToolTip('Quorvix')
  tray.on('click', toggleMainWindow)
  changeTray('normal')
}
