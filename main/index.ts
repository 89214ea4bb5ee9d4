import { app, BrowserWindow, Menu } from 'electron'
import { loadConfig } from './base/config'
import { log, writeLogTo } from './base/log'
import { confPath, logPath } from './base/paths'
import { createWorkFolder } from './base/work-folder'
import { APP_ID } from './deployment'
import { cleanupStaleProcess } from './engine/control'
import { setMainWindowOpener } from './engine/messages'
import { listenRender } from './ipc'
import { delayQuitUntilEngineStops, showClientOnSecondStart, quitOnSignals } from './lifecycle/quit'
import { setUpUpdater, startUpdateProbing } from './lifecycle/updates'
import { disableHttpCache } from './web/http-cache'
import { grantRpaSchemePrivileges, registerRpaProtocol } from './web/page-scheme'
import { restrictPagePermissions } from './web/permissions'
import { updatePluginList } from './web/plugins'
import { sessionHanlder } from './web/web-requests'
import { createMainWindow, reopenMainWindow } from './windows/main-window'
import { createTray } from './windows/tray'

const startTime = Date.now()

const config = loadConfig(confPath)
createWorkFolder()
void updatePluginList()
writeLogTo(logPath)
setUpUpdater(config)
process.on('uncaughtException', (error) => log.error(`uncaughtException: ${error.message}`))
if (process.platform === 'win32') app.setAppUserModelId(APP_ID)
app.disableHardwareAcceleration()
disableHttpCache()
// The standard menu has shortcuts that close windows and reload pages. Only developers need them.
if (app.isPackaged) Menu.setApplicationMenu(null)
grantRpaSchemePrivileges()

if (app.requestSingleInstanceLock()) {
  app.on('second-instance', showClient)
  app.on('window-all-closed', () => app.quit())
  app.on('before-quit', delayQuitUntilEngineStops)
  quitOnSignals()
  app
    .whenReady()
    .then(ready)
    .catch((error) => log.error('app ready error', error))
} else {
  app.quit()
}

function showClient(): void {
  showClientOnSecondStart(reopenMainWindow)
}

async function ready(): Promise<void> {
  log.info('app ready')
  await cleanupStaleProcess()
  sessionHanlder()
  restrictPagePermissions()
  registerRpaProtocol()
  listenRender(config)
  createMainWindow(() => log.info(`app show: ${Date.now() - startTime}ms`))
  createTray(showClient)
  // If no window is open, the client is about to quit, so don't open the main window again.
  setMainWindowOpener(() => BrowserWindow.getAllWindows().length > 0 && reopenMainWindow())
  startUpdateProbing(config)
}
