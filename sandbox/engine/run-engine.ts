import { emit } from './emit'
import { noteRunningEngine } from './engine-process'
import { isOfflineUse } from './offline'
import { openEngine } from './open-engine'
import { startServer } from './start-server'

/** Changes are on the disk before they are answered, so the process may end at any moment. */
export async function runEngine(workFolder: string): Promise<void> {
  noteRunningEngine(workFolder)
  process.on('SIGTERM', () => process.exit(0))
  // The client that read the output is gone.
  process.stdout.on('error', () => process.exit(0))
  // A client that was killed sends no stop command, and its tasks must not go on running unseen.
  const client = process.ppid
  setInterval(() => process.ppid === client || process.exit(0), 500)

  const engine = openEngine({ workFolder, isOffline: isOfflineUse(workFolder, process.argv), emit })
  const port = await startServer(engine)
  emit({ type: 'sync_cancel', msg: { route_port: port } })
  setInterval(() => engine.triggers.tick(), 1000)
}
