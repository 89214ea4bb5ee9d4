import type { WindowManager } from '@common/client-sdk'

/**
 * Used if the page runs in an ordinary browser, where it can't control its window. Most functions do nothing.
 */
export class FallbackWindowManager implements WindowManager {
  readonly platform = undefined
  readonly windows = new Map<string, unknown>()

  createWindow = async () => 1
  emitTo = async () => true
  getScaleFactor = async () => 1
  scaleFactor = async () => 1
  maximizeWindow = async () => false
  isMaximized = async () => false
  isMinimized = async () => false
  onWindowResize = async () => () => {}
  onWindowClose = () => () => {}
  onLeaveRequest = () => () => {}
  async showWindow() {}
  async hideWindow() {}
  async setWindowSize() {}
  async setWindowAlwaysOnTop() {}
  async setWindowPosition() {}
  async setLogicalWindowPosition() {}
  closeWindow() {}
  minimizeWindow() {}
  restoreWindow() {}
  centerWindow() {}
  showDecorations() {}
  hideDecorations() {}
  foucsWindow() {}
  restoreLoginWindow() {}
  getScreenWorkArea() {}
  minLogWindow() {}
}
