import type { DesktopBridge } from '@common/channels'
import type { UpdaterManager } from '@common/client-sdk'

export function updaterManager({ ipc }: DesktopBridge): UpdaterManager {
  return {
    checkUpdate: () => ipc.invoke('check-for-updates'),
    async quitAndInstall() {
      ipc.send('quit-and-install-updates')
    },
  }
}
