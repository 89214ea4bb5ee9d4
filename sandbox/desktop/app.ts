import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import type { App, BrowserWindow, CommandLine } from 'electron'
import { closeChromium, launchChromium, getProfileFolder } from './chromium'
import { acquireInstanceLock } from './instance-lock'
import { PreventableEvent } from './preventable-event'
import { cacheMonitorData } from './screen'
import { addChromiumSwitch, appFolder, commandLineSwitches } from './switches'

const CLOSE_TIMEOUT_MS = 3000

type ImplementedMembers = Pick<
  App,
  | 'isPackaged'
  | 'getAppPath'
  | 'getName'
  | 'getVersion'
  | 'getPath'
  | 'setPath'
  | 'setAppUserModelId'
  | 'disableHardwareAcceleration'
  | 'requestSingleInstanceLock'
  | 'whenReady'
  | 'relaunch'
  | 'quit'
  | 'exit'
>

type ClosableWindow = Pick<BrowserWindow, 'close' | 'once'>

class Application extends EventEmitter implements ImplementedMembers {
  readonly isPackaged = commandLineSwitches.packaged
  readonly #folder = resolve(appFolder)
  readonly #manifest: { name: string; productName?: string; version: string } = JSON.parse(
    readFileSync(join(this.#folder, 'package.json'), 'utf8'),
  )
  readonly #paths = new Map([
    ['userData', commandLineSwitches['user-data-dir'] ?? join(homedir(), '.config', this.getName())],
  ])
  readonly commandLine: Pick<CommandLine, 'appendSwitch'> = { appendSwitch: addChromiumSwitch }
  readonly #windows = new Set<ClosableWindow>()
  #hasGpu = true
  #isEnding = false
  readonly #ready = new Promise<void>((resolve, reject) => {
    // Start Chromium in the next turn of the event loop, so that the application's main script runs first, as
    // in Electron.
    setImmediate(() => this.#start().then(resolve, reject))
  })

  constructor() {
    super()
    this.on('browser-window-created', (_event, window: ClosableWindow) => {
      this.#windows.add(window)
      window.once('closed', () => this.#windows.delete(window))
    })
  }

  getAppPath(): string {
    return this.#folder
  }

  getName(): string {
    return this.#manifest.productName ?? this.#manifest.name
  }

  getVersion(): string {
    return this.#manifest.version
  }

  getPath(name: string): string {
    if (name === 'sessionData') return getProfileFolder(this.getPath('userData'))
    const path = this.#paths.get(name)
    if (!path) throw new Error(`No path is known as ${name}`)
    return path
  }

  setPath(name: string, path: string): void {
    this.#paths.set(name, path)
  }

  // Does nothing. On Windows, this id groups the windows of an application in the taskbar, and Chromium sets
  // it itself.
  setAppUserModelId(): void {}

  disableHardwareAcceleration(): void {
    this.#hasGpu = false
  }

  requestSingleInstanceLock(): boolean {
    return acquireInstanceLock(this.getPath('userData'), () => this.emit('second-instance'))
  }

  whenReady(): Promise<void> {
    return this.#ready
  }

  /** Starts the application again as soon as this process has exited. */
  relaunch(): void {
    const [program = '', ...args] = process.argv
    process.once('exit', () => spawn(program, args, { detached: true, stdio: 'ignore' }).unref())
  }

  /**
   * Asks all windows to close, and exits when all of them are closed. If a window prevents this, the
   * application keeps running.
   */
  quit(): void {
    const request = new PreventableEvent()
    this.emit('before-quit', request)
    if (request.defaultPrevented) return
    for (const window of this.#windows) window.close()
    if (this.#windows.size === 0) this.exit(0)
  }

  exit(exitCode = 0): void {
    if (this.#isEnding) return
    this.#isEnding = true
    this.emit('quit', {}, exitCode)
    void this.#end(exitCode)
  }

  async #start(): Promise<void> {
    if (this.#isEnding) return new Promise(() => {})
    try {
      await launchChromium(this.getPath('userData'), this.#hasGpu)
    } catch (error) {
      // Exit, as Electron does. Without windows, the process would keep running unnoticed, and its lock would
      // prevent the user from starting the application again.
      console.error(`Chromium could not be started: ${error}`)
      process.exit(1)
    }
    await cacheMonitorData()
    this.emit('ready')
  }

  async #end(exitCode: number): Promise<void> {
    setTimeout(() => process.exit(exitCode), CLOSE_TIMEOUT_MS)
    await closeChromium()
    process.exit(exitCode)
  }
}

export const app = new Application()
