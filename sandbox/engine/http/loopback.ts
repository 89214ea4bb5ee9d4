import { createServer, type Server } from 'node:http'
import type { FastifyInstance } from 'fastify'
import { getErrorCode } from '../base/error-code'

function listen(server: Server, host: string, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, () => {
      server.off('error', reject)
      resolve()
    })
  })
}

/**
 * Listens on both loopback addresses, 127.0.0.1 and ::1. The client uses `localhost` for HTTP requests, which
 * can mean either address, and 127.0.0.1 for WebSockets.
 */
export async function listenOnLoopback(app: FastifyInstance, port: number): Promise<void> {
  await listen(app.server, '127.0.0.1', port)
  const ipv6Server = createServer(app.routing)
  ipv6Server.on('upgrade', (...args) => app.server.emit('upgrade', ...args))
  try {
    await listen(ipv6Server, '::1', port)
  } catch (error) {
    // Any error except EADDRINUSE means that this computer has no IPv6. In this case, listening on 127.0.0.1
    // is enough.
    if (getErrorCode(error) !== 'EADDRINUSE') return
    await new Promise((closed) => app.server.close(closed))
    throw error
  }
}
