import { sendEventToClient } from './send-event-to-client'
import { writePidFile } from './engine-process'
import { isOfflineMode } from './offline-mode'
import { openEngine } from './open-engine'
import { startServer } from './start-server'

/**
 * Starts the engine. Its process can be killed at any time without losing data, because the engine writes
 * each change to the disk before it answers the request.
 */
export async function startEngine(workFolder: string): Promise<void> {
  writePidFile(workFolder)
  process.on('SIGTERM', () => process.exit(0))
  // Writing to the output fails if the client, which reads this output, has ended. So end the engine too.
  process.stdout.on('error', () => process.exit(0))
  // End the engine if the client has ended without stopping it, for example because the client was killed.
  // Otherwise, the engine would continue to run scheduled tasks unnoticed.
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
