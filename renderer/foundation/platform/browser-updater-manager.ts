import type { UpdaterManager } from '@common/client-sdk'

export const fallbackUpdaterManager: UpdaterManager = {
  async checkUpdate() {
    console.warn('checkUpdate not implemented')
    return { couldUpdate: false, downloaded: false, manifest: null }
  },
  async quitAndInstall() {
    console.warn('quitAndInstall not implemented')
  },
}
