import type { DesktopBridge, PageChannels, PageRequest } from '@common/channels'
import type { WindowManager as Contract } from '@common/client-sdk'
import type { SubWindowOptions, W2WMessage, WorkArea } from '@common/windows'

/** Size of the main window when the client starts. */
const initialSize = { width: 1280, height: 750 }
const screenMargin = 40
const secondFocusDelay = 300
const logWindow = { collapsedWidth: 32, expandedWidth: 360, height: 128, gap: 2 }

type RequestHandler<R extends PageRequest> = (details: PageChannels[R]) => unknown
type RequestHandlers = { [R in PageRequest]: Set<RequestHandler<R>> }

/** Controls the window that contains this page. */
export class WindowManager implements Contract {
  readonly platform = 'desktop'
  readonly windows = new Map<string, unknown>()
  private readonly ipc: DesktopBridge['ipc']
  private readonly requestHandlers: RequestHandlers = {
    'window-close-confirm': new Set(),
    'leave-request': new Set(),
  }

  constructor({ ipc }: DesktopBridge) {
    this.ipc = ipc
    // Electron's main process asks a page with these two messages whether it may be closed. Every page has to
    // confirm that it has received them. Otherwise the main process assumes that the page has crashed.
    this.replyToRequest('window-close-confirm')
    this.replyToRequest('leave-request')
  }

  private replyToRequest<R extends PageRequest>(request: R): void {
    this.ipc.on(request, (_event, details) => {
      const deciders = [...this.requestHandlers[request]]
      this.ipc.send('request-heard', request, deciders.length > 0)
      for (const decide of deciders) decide(details)
    })
  }

  private addRequestHandler<R extends PageRequest>(request: R, decide: RequestHandler<R>): () => void {
    this.requestHandlers[request].add(decide)
    return () => void this.requestHandlers[request].delete(decide)
  }

  async createWindow(options: SubWindowOptions, onClose?: () => void): Promise<number> {
    const id = await this.ipc.invoke('ipcCreateWindow', { ...options, title: options.title || options.label })
    const listener = (_event: unknown, closedId: number) => {
      if (closedId !== id) return
      this.ipc.off('window-close', listener)
      onClose?.()
    }
    this.ipc.on('window-close', listener)
    return id
  }

  async emitTo(message: W2WMessage): Promise<boolean> {
    return this.ipc.invoke('w2w', message)
  }

  async showWindow(focus = true): Promise<void> {
    this.ipc.send('window-show', focus)
  }

  async hideWindow(): Promise<void> {
    this.ipc.send('window-hide')
  }

  async maximizeWindow(force = false): Promise<boolean> {
    if (await this.isMinimized()) await this.ipc.invoke('window-restore')
    if ((await this.isMaximized()) && !force) {
      await this.ipc.invoke('window-unmaximize')
      this.centerWindow()
      return false
    }
    await this.ipc.invoke('window-maximize')
    return true
  }

  async minimizeWindow(): Promise<boolean> {
    if (await this.isMaximized()) await this.ipc.invoke('window-restore')
    return this.ipc.invoke('window-minimize')
  }

  async restoreWindow(): Promise<boolean> {
    return this.ipc.invoke('window-restore')
  }

  closeWindow(label?: string): void {
    this.ipc.send('window-close', { label })
  }

  async getScaleFactor(): Promise<number> {
    return window.devicePixelRatio || 1
  }

  async scaleFactor(): Promise<number> {
    return this.getScaleFactor()
  }

  async setWindowSize({ width, height, corner }: Parameters<Contract['setWindowSize']>[0] = {}) {
    this.ipc.send(
      'window-set-size',
      width ?? screen.availWidth - screenMargin,
      height ?? screen.availHeight - screenMargin,
      corner,
    )
  }

  async setWindowAlwaysOnTop(onTop = true): Promise<void> {
    this.ipc.send('window-set-always-on-top', onTop)
  }

  async isMaximized(): Promise<boolean> {
    return this.ipc.invoke('window-is-maximized').catch((error) => {
      console.error('Error checking window maximized state:', error)
      return false
    })
  }

  async isMinimized(): Promise<boolean> {
    return this.ipc.invoke('window-is-minimized').catch((error) => {
      console.error('Error checking window minimized state:', error)
      return false
    })
  }

  async foucsWindow(): Promise<void> {
    try {
      const focused = await this.ipc.invoke('window-focus')
      if (!focused) setTimeout(() => this.ipc.invoke('window-focus').catch(console.error), secondFocusDelay)
    } catch (error) {
      console.error('Error focusing the window:', error)
    }
  }

  restoreLoginWindow(): void {
    // Restore the window first, because the size of a maximised window can't be changed.
    void this.ipc.invoke('window-unmaximize')
    this.ipc.send('window-set-size', initialSize.width, initialSize.height)
    this.centerWindow()
  }

  centerWindow(): void {
    this.ipc.send('window-center')
  }

  async getScreenWorkArea(): Promise<WorkArea> {
    return this.ipc.invoke('get-workarea').catch((error) => {
      console.error('Error getting screen work area:', error)
      throw error
    })
  }

  async setWindowPosition(x = 0, y = 0): Promise<void> {
    this.ipc.send('window-set-device-position', x, y)
  }

  async setLogicalWindowPosition(x = 0, y = 0): Promise<void> {
    this.ipc.send('window-set-position', x, y)
  }

  showDecorations(): void {
    this.ipc.send('window-set-menubar', true)
  }

  hideDecorations(): void {
    this.ipc.send('window-set-menubar', false)
  }

  minLogWindow(collapsed: boolean): void {
    const { collapsedWidth, expandedWidth, height, gap } = logWindow
    const width = collapsed ? collapsedWidth : expandedWidth
    void this.setWindowSize({ width, height })
    void this.setLogicalWindowPosition(
      Math.floor(screen.availLeft + screen.availWidth) - width - gap,
      Math.floor(screen.availTop + screen.availHeight) - height - gap,
    )
  }

  async onWindowResize(listener: () => void): Promise<() => void> {
    window.addEventListener('resize', listener)
    return () => window.removeEventListener('resize', listener)
  }

  onWindowClose(callback: () => void): () => void {
    return this.addRequestHandler('window-close-confirm', () => callback())
  }

  onLeaveRequest(mayLeave: (exit: PageChannels['leave-request']) => Promise<boolean>): () => void {
    return this.addRequestHandler('leave-request', async (exit) =>
      this.ipc.send('leave-consent', await mayLeave(exit)),
    )
  }
}
