import { setTimeout as sleep } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'
import { t } from '../base/language'
import { log } from '../base/log'
import { windowBaseUrl } from '../base/paths'
import { stopEngineForGood } from '../engine/control'
import { resendEnginePortAtNextPageLoad } from '../engine/start'
import { quitWithoutAsking, quitBeforeSystemShutdown } from '../lifecycle/quit'
import { isClientPage } from '../web/own-pages'
import { showFailureAndExit } from './failure-box'
import { askPageBeforeClosing } from './page-consent'
import { closeRobotQuestionWindows } from './sub-windows'
import { MAIN_WINDOW_LABEL } from './window-stack'
import { createWindow, loadPage, removeQueryAndFragment } from './windows'

const RETRY_DELAY_MS = 10_000
const RELOAD_DELAY_MS = 500
const SHOW_TIMEOUT_MS = 3000
/**
 * If the page of the main window crashes this many times within a minute, the client shows an error and
 * quits.
 */
const CRASH_LIMIT = 3

let recentCrashes: number[] = []

async function loadBootPage(window: BrowserWindow): Promise<void> {
  const url = `${windowBaseUrl}boot.html`
  log.info(`app load url: ${url}`)
  if (await loadPage(window, url)) return
  log.info('Retry loading URL after 10 seconds...')
  await sleep(RETRY_DELAY_MS)
  if (!window.isDestroyed()) await loadPage(window, url)
}

async function replaceCrashedPage(window: BrowserWindow): Promise<void> {
  closeRobotQuestionWindows()
  const now = Date.now()
  recentCrashes = [...recentCrashes.filter((time) => now - time < 60_000), now]
  if (recentCrashes.length >= CRASH_LIMIT) {
    await stopEngineForGood()
    return showFailureAndExit(
      t('页面多次崩溃', 'The page keeps crashing'),
      t(
        '原因已写入日志。\n请重新打开 Quorvix 重试；若仍失败，请重启电脑后再试。',
        'The reason is in the log.\nOpen Quorvix again; if that fails too, restart the computer.',
      ),
      'work',
    )
  }
  const url = window.webContents.getURL()
  await sleep(RELOAD_DELAY_MS)
  if (window.isDestroyed()) return
  resendEnginePortAtNextPageLoad()
  // Load the page without its route, because the content at this route may have caused the crash.
  await (isClientPage(url) ? loadPage(window, removeQueryAndFragment(url)) : loadBootPage(window))
}

export function createMainWindow(onShown: () => void): void {
  const window = createWindow(
    {
      title: 'Quorvix',
      width: 1280,
      height: 750,
      center: true,
      show: false,
      titleBarStyle: 'hidden',
      autoHideMenuBar: true,
    },
    MAIN_WINDOW_LABEL,
  )
  let isShown = false
  const show = () => {
    if (isShown || window.isDestroyed()) return
    isShown = true
    window.show()
    onShown()
  }
  window.once('ready-to-show', show)
  askPageBeforeClosing(window)
  window.on('query-session-end', quitBeforeSystemShutdown)
  window.on('session-end', quitWithoutAsking)
  window.webContents.on('render-process-gone', () => void replaceCrashedPage(window))
  // Some versions of Electron never emit `ready-to-show` on some computers, so show the window
  // after a timeout at the latest.
  void loadBootPage(window).then(() => setTimeout(show, SHOW_TIMEOUT_MS))
}

/**
 * Opens the main window again after the user has closed it. The new page needs the engine's port, which the
 * engine reports only once, so the message with the port is sent again.
 */
export function reopenMainWindow(): void {
  resendEnginePortAtNextPageLoad()
  createMainWindow(() => {})
}
