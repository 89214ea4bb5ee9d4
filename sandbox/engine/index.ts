import { isStopCommand, stopRunningEngine } from './engine-process'
import { startEngine } from './start-engine'

const workFolder = process.cwd()

try {
  // Stop a running engine even if a new one is to be started. If the client has crashed, its old engine may
  // still be using the work folder.
  await stopRunningEngine(workFolder)
  if (!isStopCommand(process.argv)) await startEngine(workFolder)
} catch (error) {
  console.error(`The engine cannot work in ${workFolder}. ${error}`)
  process.exit(1)
}
