import { requestFamilies } from './families'
import { serve } from './http/server'
import type { LocalEngine } from './local/family'

/** Signing in asks for a session by itself, where it needs one. */
function needsSession(path: string): boolean {
  return path.startsWith('/api/') && !path.startsWith('/api/rpa-auth/')
}

/** Returns the port. */
export function startServer(engine: LocalEngine): Promise<number> {
  return serve({
    emit: engine.emit,
    addRequests: (service) => requestFamilies.forEach((family) => family(service, engine)),
    admit: (path) => {
      if (needsSession(path)) engine.session()
    },
  })
}
