import { log } from '../log'
import { reportEngineStartFailureAndExit, startServer } from './control'
import { sendToRender } from './messages'
import { prepareEnginePackages } from './packages'
import { checkPythonRpaProcess } from './processes'

/** Whether the engine's start has been seen to since the main window was last sent through the boot page. */
let MainWindowLoaded = false

async function startBackend(): Promise<void> {
  sendToRender('正在初始化', 10)
  await prepareEnginePackages()
  if (await checkPythonRpaProcess()) {
    log.info('rpa is already running')
    return
  }
  await startServer()
}

/** Each page of the main window reports its load; the first such report starts the engine. */
export function onMainWindowLoad(): true {
  if (!MainWindowLoaded) {
    MainWindowLoaded = true
    startBackend().catch((error) => {
      log.error('startBackend error:', error)
      return reportEngineStartFailureAndExit()
    })
  }
  return true
}

export function startEngineAtNextLoad(): void {
  MainWindowLoaded = false
}
