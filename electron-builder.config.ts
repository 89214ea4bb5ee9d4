import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { AfterPackContext, Configuration } from 'electron-builder'
import { APP_ID, CONSOLE_ORIGIN, DOWNLOAD_FEED } from './main/deployment.ts'
import { createInstallerMacros } from './scripts/installer-macros.ts'
import { findReleaseErrors } from './scripts/release-settings.ts'

function checkRelease(): void {
  const faults = findReleaseErrors({
    conf: readFileSync('resources/conf.yaml', 'utf8'),
    resources: readdirSync('resources'),
    consoleOrigin: CONSOLE_ORIGIN,
    downloadFeed: DOWNLOAD_FEED,
  })
  if (faults.length > 0) throw new Error(`This is not ready for a release:\n- ${faults.join('\n- ')}`)
}

function listInstalledFiles({ appOutDir, outDir }: AfterPackContext): void {
  writeFileSync(join(outDir, 'installed-files.nsh'), createInstallerMacros(appOutDir))
}

const configuration: Configuration = {
  appId: APP_ID,
  directories: { app: 'out/desktop/app', output: 'dist' },
  // Leave out the folder `data`, in which a client in development stores its data.
  files: ['**/*', '!data{,/**/*}', '!**/*.map'],
  // The engine isn't in the repository. Before a release, copy its archives and the 7-Zip tool into this
  // folder.
  extraResources: [{ from: 'resources', to: '.' }],
  beforePack: checkRelease,
  afterPack: listInstalledFiles,
  // All code is already bundled. Returning false prevents electron-builder from adding
  // `node_modules` to the package.
  beforeBuild: () => false,
  // Without these settings, other people could run their own code with the signed program.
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
