import type { Configuration } from 'electron-builder'
import { DOWNLOAD_FEED } from './main/deployment.ts'

const configuration: Configuration = {
  appId: 'com.quorvix.client',
  directories: { app: 'out/desktop/app', output: 'dist' },
  // The work folder of development runs lies beside the application.
  files: ['**/*', '!data{,/**/*}', '!**/*.map'],
  // Whoever builds a release puts the 7-Zip tool and the engine's packages there.
  extraResources: [{ from: 'resources', to: '.' }],
  // Everything is bundled: there are no modules to rebuild.
  npmRebuild: false,
  win: { target: 'nsis', icon: 'main/assets/icon.ico' },
  nsis: { oneClick: false, allowToChangeInstallationDirectory: true },
  publish: { provider: 'generic', url: DOWNLOAD_FEED },
}

export default configuration
