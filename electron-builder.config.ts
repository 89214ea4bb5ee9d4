import { readFileSync } from 'node:fs'
import type { Configuration } from 'electron-builder'
import { DOWNLOAD_FEED } from './main/deployment.ts'
import { checkReleaseSettings } from './scripts/release-settings.ts'

const configuration: Configuration = {
  appId: 'com.quorvix.client',
  directories: { app: 'out/desktop/app', output: 'dist' },
  // The work folder of development runs lies beside the application.
  files: ['**/*', '!data{,/**/*}', '!**/*.map'],
  // Whoever builds a release puts the 7-Zip tool and the engine's packages there.
  extraResources: [{ from: 'resources', to: '.' }],
  beforePack: () => checkReleaseSettings(readFileSync('resources/conf.yaml', 'utf8')),
  // Everything is bundled: this answer keeps the project's modules from being rebuilt and packed.
  beforeBuild: () => false,
  // The signed program runs its own archive, and can't be made to run anything else.
  electronFuses: {
    runAsNode: false,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
    enableCookieEncryption: true,
  },
  win: { target: 'nsis', icon: 'main/assets/icon.ico' },
  nsis: { oneClick: false, allowToChangeInstallationDirectory: true },
  publish: { provider: 'generic', url: DOWNLOAD_FEED },
}

export default configuration
