import { sendEventToClient } from './send-event-to-client'
import { writePidFile } from './engine-process'
import { isOfflineMode } from './offline-mode'
import { openEngine } from './open-engine'
import { startServer } from './start-server'

/**
 * Starts the engine. Its process can be ended at any time without losing data, because each change is written
 * to the disk before the request is answered.
 */
export async function startEngine(workFolder: string): Promise<void> {
  writePidFile(workFolder)
  process.on('SIGTERM', () => process.exit(0))
  // The output can't be written any more, because the client that was reading it has ended. So exit, too.
  process.stdout.on('error', () => process.exit(0))
  // Exit if the client has ended without sending the stop command, for example because it was killed.
  // Otherwise, tasks would continue to run unnoticed.
  const clientPid = process.ppid
  setInterval(() => process.ppid === clientPid || process.exit(0), 500)

  const engine = openEngine({
    workFolder,
    isOffline: isOfflineMode(workFolder, process.argv),
    emit: sendEventToClient,
  })
  const port = await startServer(engine)
  sendEventToClient({ type: 'sync_cancel', msg: { route_port: port } })
  setInterval(() => engine.triggers.tick(), 1000)
}
