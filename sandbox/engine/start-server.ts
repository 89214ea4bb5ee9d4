import { requestFamilies } from './families'
import { serve } from './http/server'
import type { LocalEngine } from './local/family'

/** Signing in asks for a session by itself, where it needs one; an invitation is shown before it. */
function needsSession(path: string): boolean {
  if (path.endsWith('/get-invite-info-by-invite-key')) return false
  return path.startsWith('/api/') && !path.startsWith('/api/rpa-auth/')
}

/** Returns the port. */
export async function startServer(engine: LocalEngine): Promise<number> {
  engine.executor.port = await serve({
    emit: engine.emit,
    addRequests: (service) => requestFamilies.forEach((family) => family(service, engine)),
    admit: (path) => {
      if (needsSession(path)) engine.session()
    },
  })
  return engine.executor.port
}
