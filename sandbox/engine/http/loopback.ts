import { createServer, type Server } from 'node:http'
import type { FastifyInstance } from 'fastify'
import { errorCode } from '../base/error-code'

function listen(server: Server, host: string, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, () => {
      server.off('error', reject)
      resolve()
    })
  })
}

/** Pages say `localhost` for requests and 127.0.0.1 for sockets, so both loopback addresses have to answer. */
export async function listenOnLoopback(app: FastifyInstance, port: number): Promise<void> {
  await listen(app.server, '127.0.0.1', port)
  const second = createServer(app.routing)
  second.on('upgrade', (...args) => app.server.emit('upgrade', ...args))
  try {
    await listen(second, '::1', port)
  } catch (error) {
    // Without IPv6 on this machine, pages find the first address.
    if (errorCode(error) !== 'EADDRINUSE') return
    await new Promise((closed) => app.server.close(closed))
    throw error
  }
}
