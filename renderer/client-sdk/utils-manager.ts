import { APP_RUNTIME_INFO_KEY, type AppRuntimeInfo } from '@common/app'
import type { DesktopBridge, PageListener } from '@common/channels'
import type { UtilsManager } from '@common/client-sdk'

const browserExtensionsFolder = 'python_core/Lib/site-packages/rozovovidor/browser_plugin/plugins'

/**
 * Returns a fact about the running client, such as its version. The preload script has stored these facts in
 * the local storage.
 */
async function readRuntimeInfo(name: keyof AppRuntimeInfo, fallback = ''): Promise<string> {
  const record = localStorage.getItem(APP_RUNTIME_INFO_KEY)
  if (!record) return fallback
  try {
    const facts: Partial<AppRuntimeInfo> = JSON.parse(record)
    return facts[name] ?? fallback
  } catch (error) {
    console.error('The stored application facts cannot be parsed', error)
    return fallback
  }
}

export function utilsManager({ ipc, clipboard }: DesktopBridge): UtilsManager {
  async function shellopen(path: string): Promise<void> {
    const fullPath = path.replaceAll('\\', '/')
    console.log('fullPath: ', fullPath)
    void clipboard.writeText(fullPath)
    const opened = await ipc.invoke('open-path', fullPath).catch((error) => {
      console.error('Error opening shell:', error)
      throw error
    })
    if (!opened) {
      console.error('Failed to open shell')
      throw new Error('Failed to open shell')
    }
    console.log('Shell opened successfully')
  }

  function readFile(path: string, encoding?: string): Promise<string>
  function readFile(path: string, encoding: null): Promise<Uint8Array<ArrayBuffer>>
  function readFile(path: string, encoding?: string | null) {
    return ipc.invoke('read-file', path, encoding)
  }

  return {
    getAppEnv: () => 'desktop',
    getAppPath: () => readRuntimeInfo('appPath'),
    getAppVersion: () => readRuntimeInfo('appVersion', 'latest'),
    getUserPath: () => readRuntimeInfo('userDataPath'),
    getResourcePath: () => readRuntimeInfo('resourcePath'),
    getBuildInfo: async () => `Build by Electron ${await readRuntimeInfo('shellVersion')}`,
    async getSystemEnv() {
      const record = localStorage.getItem(APP_RUNTIME_INFO_KEY)
      if (!record) return ''
      const { release, platform, arch }: AppRuntimeInfo = JSON.parse(record)
      return `${release} ${platform} ${arch} `
    },
    getAppConfig: () => ipc.invoke('get-app-config'),
    listenEvent(channel, callback) {
      const listener: PageListener<typeof channel> = (_event, payload) => callback(payload)
      ipc.on(channel, listener)
      return () => ipc.off(channel, listener)
    },
    readFile,
    saveFile: (fileName, data) => ipc.invoke('save-file', fileName, data),
    invoke: (channel, ...args) => ipc.invoke(channel, ...args),
    openInBrowser: (url) => ipc.send('open-in-browser', url),
    async openPlugins() {
      const workPath = await readRuntimeInfo('workPath')
      await shellopen(`${workPath.replace(/\/$/, '')}/${browserExtensionsFolder}`)
    },
    pathJoin: (parts) => ipc.invoke('path-join', ...parts),
    playVideo(path) {
      ipc.invoke('open-path', path).then(
        () => console.log('Video played successfully'),
        () => console.error('Failed to play video'),
      )
    },
    shellopen,
    showDialog({ file_type, filters = [], multiple, defaultPath = '' }) {
      const allowsMultiple = file_type === 'files' || (file_type === 'file' && multiple)
      const extensions = filters.map((filter) => filter.replace('.', ''))
      return ipc.invoke('open-dialog', {
        title: document.documentElement.lang === 'en-US' ? 'Choose a file or folder' : '选择文件目录',
        defaultPath,
        properties: [
          file_type === 'folder' ? 'openDirectory' : 'openFile',
          ...(allowsMultiple ? (['multiSelections'] as const) : []),
        ],
        // Without any file extensions, set no filter: with an empty filter, the dialog might show no files at
        // all.
        filters: extensions.length > 0 ? [{ name: '', extensions }] : undefined,
      })
    },
    getPluginList: () => ipc.invoke('get-plugin-list'),
  }
}
