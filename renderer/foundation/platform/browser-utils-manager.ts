import type { UtilsManager } from '@common/client-sdk'

function unsupported(operation: string): () => Promise<never> {
  return async () => {
    throw new Error(`${operation} is not supported in browser environment`)
  }
}

function openTab(url: string): void {
  window.open(url, '_blank', 'noopener')
}

function download(fileName: string, data: string | Uint8Array<ArrayBuffer>): void {
  const type =
    typeof data === 'string'
      ? 'text/csv;charset=utf-8;'
      : 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet;charset=UTF-8'
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([data], { type }))
  link.download = fileName
  link.addEventListener('click', () => {
    setTimeout(() => {
      link.remove()
      URL.revokeObjectURL(link.href)
    }, 200)
  })
  document.body.append(link)
  link.click()
}

export const fallbackUtilsManager: UtilsManager = {
  isBrowser: true,
  getAppEnv: () => 'browser',
  getAppVersion: async () => '0.0.0',
  getAppPath: async () => '/unknown',
  getUserPath: async () => '/unknown',
  getResourcePath: async () => '',
  getBuildInfo: async () => 'browser',
  getSystemEnv: async () => 'browser',
  getAppConfig: async () => ({
    remote_addr: 'http://127.0.0.1:32742/',
    skip_engine_start: false,
    offline_mode: false,
    app_auth_type: 'uap',
    app_edition: 'saas',
  }),
  openInBrowser: openTab,
  playVideo: openTab,
  shellopen: async (path) => openTab(path),
  listenEvent() {
    console.warn('listenEvent is not supported in browser environment')
    return () => {}
  },
  invoke: unsupported('invoke'),
  readFile: unsupported('readFile'),
  openPlugins: unsupported('openPlugins'),
  showDialog: unsupported('showDialog'),
  async saveFile(fileName, data) {
    download(fileName, data)
    return true
  },
  pathJoin: async (parts) => parts.join('/').replace(/\/+/g, '/'),
  getPluginList: async () => [],
}
