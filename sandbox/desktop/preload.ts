import { readFileSync } from 'node:fs'
import type { IpcRenderer } from 'electron'
import { CALL_FUNCTION_NAME } from './chromium'
import { createContextBridge } from './context-bridge'
import { blockMouseInDragRegions } from './drag-regions'

/** Name of the DOM event with which the application sends messages to the preload script. */
export const MESSAGE_EVENT_NAME = 'desktop-message'

type Call = (kind: 'invoke' | 'send' | 'event', channel: string, ...args: unknown[]) => Promise<unknown>

type PreloadScript = (require: () => object, exports: object, module: object) => void

/**
 * Runs the application's preload script, and provides Electron's `ipcRenderer` for it. This function is
 * inserted into every document as source code, so it can't access variables outside of itself.
 */
function runPreloadScript(
  names: { call: string; message: string },
  origin: string,
  contextBridge: ReturnType<typeof createContextBridge>,
  preload: PreloadScript,
): void {
  // `call` sends messages to the application. Remove this function from `window`, so that only the preload
  // script can use it, and not the page's own scripts.
  const call: Call = Reflect.get(window, names.call)
  Reflect.deleteProperty(window, names.call)
  if (window.top !== window || location.origin !== origin) return

  // In Electron, the application's pages have a URL scheme of their own, so they can't store cookies. Here,
  // their addresses end in `.invalid` instead. Make sure that they can't store cookies either.
  if (location.hostname.endsWith('.invalid')) {
    Object.defineProperty(document, 'cookie', { get: () => '', set: () => {} })
  }

  // `structuredClone` throws if an argument can't be sent, such as a function. Electron does the same.
  const sendCopies = (kind: 'invoke' | 'send', channel: string, args: unknown[]) =>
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
    invoke: async (channel: string, ...args: unknown[]) => sendCopies('invoke', channel, args),
    send: (channel: string, ...args: unknown[]) => void sendCopies('send', channel, args),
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

/**
 * Returns a script for the pages of one origin. The script provides the parts of Electron that a preload
 * script needs, and runs the preload script at `preloadPath`.
 */
export function buildPreloadScript(preloadPath: string, pageOrigin: string): string {
  const preload = `(require, exports, module) => {${readFileSync(preloadPath, 'utf8')}\n}`
  const names = JSON.stringify({ call: CALL_FUNCTION_NAME, message: MESSAGE_EVENT_NAME })
  const args = [names, JSON.stringify(pageOrigin), `(${createContextBridge})()`, preload]
  return `(${runPreloadScript})(${args.join(', ')});(${blockMouseInDragRegions})()`
}
