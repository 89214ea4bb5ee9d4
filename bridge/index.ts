import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron'
import { APP_RUNTIME_INFO_KEY } from '@common/app'
import type { DesktopBridge, InvokeChannel, PageChannel, PageListener } from '@common/channels'

async function invokeAndLogError(
  errorText: string,
  channel: InvokeChannel,
  ...args: unknown[]
): Promise<boolean> {
  try {
    return await ipcRenderer.invoke(channel, ...args)
  } catch (error) {
    console.error(errorText, error)
    return false
  }
}

function subscribe<C extends PageChannel>(channel: C, listener: PageListener<C>): () => void {
  // Don't pass Electron's event to the page: `event.sender` would give the page
  // access to the whole `ipcRenderer`.
  const relay = (_event: IpcRendererEvent, payload: Parameters<typeof listener>[1]) =>
    listener({ channel }, payload)
  ipcRenderer.on(channel, relay)
  return () => ipcRenderer.off(channel, relay)
}

const bridge: Omit<DesktopBridge, 'ipc'> & { ipc: Omit<DesktopBridge['ipc'], 'on' | 'off'> } = {
  ipc: {
    invoke: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
    send: (channel, ...args) => ipcRenderer.send(channel, ...args),
    sendTo: (windowId, channel, ...args) => ipcRenderer.send('window-send-to', windowId, channel, ...args),
  },
  globalShortcut: {
    register: (accelerator, callback) =>
      invokeAndLogError(
        'Failed to register global shortcut:',
        'global-shortcut-register',
        accelerator,
        callback,
      ),
    unregister: (accelerator) =>
      invokeAndLogError('Failed to unregister global shortcut:', 'global-shortcut-unregister', accelerator),
    unregisterAll: () =>
      invokeAndLogError('Failed to unregister all global shortcuts:', 'global-shortcut-unregister-all'),
  },
  clipboard: {
    readText: () => ipcRenderer.invoke('clipboard-read-text'),
    writeText: (text) =>
      invokeAndLogError('Failed to write text to clipboard:', 'clipboard-write-text', text),
  },
}

/**
 * Defines `window.desktopBridge`. This function runs in the JavaScript context of the page, so it can only
 * use its arguments, not the variables of this file. `on` and `off` must be defined in that context, because
 * functions are copied when they are passed to another context: `off` wouldn't recognise the listener.
 */
function publish(shell: typeof bridge, subscribeTo: typeof subscribe): void {
  const subscriptions: { channel: string; listener: unknown; stop: () => void }[] = []
  const desktopBridge: DesktopBridge = {
    ...shell,
    ipc: {
      ...shell.ipc,
      on(channel, listener) {
        subscriptions.push({ channel, listener, stop: subscribeTo(channel, listener) })
      },
      off(channel, listener) {
        const index = subscriptions.findIndex(
          (subscription) => subscription.channel === channel && subscription.listener === listener,
        )
        if (index >= 0) subscriptions.splice(index, 1)[0]?.stop()
      },
    },
  }
  Object.defineProperty(window, 'desktopBridge', { value: desktopBridge })
}

ipcRenderer.on('runtime-info', (_event, info: string) => localStorage.setItem(APP_RUNTIME_INFO_KEY, info))
contextBridge.executeInMainWorld({ func: publish, args: [bridge, subscribe] })
