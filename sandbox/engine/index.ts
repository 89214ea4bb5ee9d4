import { isStopCommand, stopRunningEngine } from './engine-process'
import { runEngine } from './run-engine'

const workFolder = process.cwd()

try {
  // A start takes over as well: an engine whose client has vanished must not hold the work folder.
  await stopRunningEngine(workFolder)
  if (!isStopCommand(process.argv)) await runEngine(workFolder)
} catch (error) {
  console.error(`The engine cannot work in ${workFolder}. ${error}`)
  process.exit(1)
}
