import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { AfterPackContext, Configuration } from 'electron-builder'
import { APP_ID, CONSOLE_ORIGIN, DOWNLOAD_FEED } from './main/deployment.ts'
import { installedFiles } from './scripts/installed-files.ts'
import { releaseFaults } from './scripts/release-settings.ts'

function checkRelease(): void {
  const faults = releaseFaults({
    conf: readFileSync('resources/conf.yaml', 'utf8'),
    resources: readdirSync('resources'),
    consoleOrigin: CONSOLE_ORIGIN,
    downloadFeed: DOWNLOAD_FEED,
  })
  if (faults.length > 0) throw new Error(`This is not ready for a release:\n- ${faults.join('\n- ')}`)
}

function listInstalledFiles({ appOutDir, outDir }: AfterPackContext): void {
  writeFileSync(join(outDir, 'installed-files.nsh'), installedFiles(appOutDir))
}

const configuration: Configuration = {
  appId: APP_ID,
  directories: { app: 'out/desktop/app', output: 'dist' },
  // The work folder of development runs lies beside the application.
  files: ['**/*', '!data{,/**/*}', '!**/*.map'],
  // Whoever builds a release puts the 7-Zip tool and the engine's packages there.
  extraResources: [{ from: 'resources', to: '.' }],
  beforePack: checkRelease,
  afterPack: listInstalledFiles,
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
    grantFileProtocolExtraPrivileges: false,
  },
  win: { target: 'nsis', icon: 'main/assets/icon.ico' },
  nsis: { oneClick: false, allowToChangeInstallationDirectory: true },
  publish: { provider: 'generic', url: DOWNLOAD_FEED },
}

export default configuration
