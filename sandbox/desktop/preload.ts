import { readFileSync } from 'node:fs'
import type { IpcRenderer } from 'electron'
import { CALL } from './chromium'
import { createContextBridge } from './context-bridge'
import { takePressesInDragRegions } from './drag-regions'

/** The event by which a message of the application reaches the preload script. */
export const MESSAGE = 'desktop-message'

type Call = (kind: 'invoke' | 'send' | 'event', channel: string, ...args: unknown[]) => Promise<unknown>

type PreloadScript = (require: () => object, exports: object, module: object) => void

/** Runs in every document before its own scripts, and can use nothing from outside. */
function connect(
  names: { call: string; message: string },
  origin: string,
  contextBridge: ReturnType<typeof createContextBridge>,
  preload: PreloadScript,
): void {
  // What the page itself finds there would let it speak as the preload script.
  const call: Call = Reflect.get(window, names.call)
  Reflect.deleteProperty(window, names.call)
  if (window.top !== window || location.origin !== origin) return

  // Stands for a scheme of the application's own, for which Chromium keeps no cookies.
  if (location.hostname.endsWith('.invalid')) {
    Object.defineProperty(document, 'cookie', { get: () => '', set: () => {} })
  }

  // Takes only what Electron would carry over, and fails as it does on a function.
  const pass = (kind: 'invoke' | 'send', channel: string, args: unknown[]) =>
    call(kind, channel, ...structuredClone(args))

  window.addEventListener('resize', () => void call('event', 'resized'))
  window.addEventListener('pointerdown', () => void call('event', 'touched'), true)

  type Listener = Parameters<IpcRenderer['on']>[1]
  const listeners = new Map<string, Set<Listener>>()
  window.addEventListener(names.message, (event) => {
    if (!(event instanceof CustomEvent)) return
    const [channel, ...args]: [string, ...unknown[]] = event.detail
    for (const listener of listeners.get(channel) ?? []) Reflect.apply(listener, undefined, [{}, ...args])
  })

  const ipcRenderer = {
    invoke: async (channel: string, ...args: unknown[]) => pass('invoke', channel, args),
    send: (channel: string, ...args: unknown[]) => void pass('send', channel, args),
    on(channel: string, listener: Listener) {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
    },
    off(channel: string, listener: Listener) {
      listeners.get(channel)?.delete(listener)
    },
  }
  const module = { exports: {} }
  preload(() => ({ ipcRenderer, contextBridge }), module.exports, module)
}

/** The script that gives the pages of one origin what a window's preload script sets up for them. */
export function preloadSource(path: string, origin: string): string {
  const preload = `(require, exports, module) => {${readFileSync(path, 'utf8')}\n}`
  const names = JSON.stringify({ call: CALL, message: MESSAGE })
  const args = [names, JSON.stringify(origin), `(${createContextBridge})()`, preload]
  return `(${connect})(${args.join(', ')});(${takePressesInDragRegions})()`
}
