import { app, Menu } from 'electron'
import { loadConfig } from './config'
import { cleanupStaleProcess } from './engine/control'
import { keepNoAnswers } from './http-cache'
import { listenRender } from './ipc'
import { log, writeLogTo } from './log'
import { createMainWindow, focusMainWindow } from './main-window'
import { registerPrivilegedScheme, registerRpaProtocol } from './page-scheme'
import { confPath, logPath } from './paths'
import { restrictPermissions } from './permissions'
import { scanPlugins } from './plugins'
import { onQuitRequest } from './quit'
import { createTray } from './tray'
import { setUpUpdater, startUpdateProbing } from './updates'
import { sessionHanlder } from './web-requests'
import { prepareWorkFolder } from './work-folder'

const startTime = Date.now()

const config = loadConfig(confPath)
prepareWorkFolder()
void scanPlugins()
writeLogTo(logPath)
setUpUpdater(config)
process.on('uncaughtException', (error) => log.error(`uncaughtException: ${error.message}`))
app.disableHardwareAcceleration()
keepNoAnswers()
// The keys of the standard menu close windows and reload pages. Whoever works on the client needs them.
if (app.isPackaged) Menu.setApplicationMenu(null)
registerPrivilegedScheme()

if (app.requestSingleInstanceLock()) {
  app.on('second-instance', focusMainWindow)
  app.on('window-all-closed', () => app.quit())
  app.on('before-quit', onQuitRequest)
  app
    .whenReady()
    .then(ready)
    .catch((error) => log.error('app ready error', error))
} else {
  app.quit()
}

async function ready(): Promise<void> {
  log.info('app ready')
  await cleanupStaleProcess()
  sessionHanlder()
  restrictPermissions()
  registerRpaProtocol()
  listenRender(config)
  createMainWindow(() => log.info(`app show: ${Date.now() - startTime}ms`))
  createTray()
  startUpdateProbing(config)
}
