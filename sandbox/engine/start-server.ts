import { requestGroups } from './request-groups'
import { startHttpServer } from './http/server'
import type { LocalEngine } from './local/local-request-group'

/**
 * Whether a request is only permitted if the user is signed in. Requests under `/api/rpa-auth/` check this
 * themselves. An invitation can also be displayed before the user signs in.
 */
function needsSession(path: string): boolean {
  if (path.endsWith('/get-invite-info-by-invite-key')) return false
  return path.startsWith('/api/') && !path.startsWith('/api/rpa-auth/')
}

/** Starts the HTTP server of the engine, and returns its port. */
export async function startServer(engine: LocalEngine): Promise<number> {
  engine.executor.port = await startHttpServer({
    emit: engine.emit,
    addRequests: (service) => requestGroups.forEach((family) => family(service, engine)),
    admit: (path) => {
      if (needsSession(path)) engine.session()
    },
  })
  return engine.executor.port
}
