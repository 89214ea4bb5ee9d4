import { isStopCommand, stopRunningEngine } from './engine-process'
import { startEngine } from './start-engine'

const workFolder = process.cwd()

try {
  // Also stop a running engine before starting a new one: if the client has crashed, its old engine still
  // uses the work folder.
  await stopRunningEngine(workFolder)
  if (!isStopCommand(process.argv)) await startEngine(workFolder)
} catch (error) {
  console.error(`The engine cannot work in ${workFolder}. ${error}`)
  process.exit(1)
}
