import { PassThrough } from 'node:stream'
import type { FastifyReply } from 'fastify'

/**
 * Responds to a request with a stream of server-sent events. The stream stays open until the client
 * disconnects or `end` is called.
 */
export class EventStream {
  private readonly output = new PassThrough()

  constructor(reply: FastifyReply, onClose: () => void) {
    this.output.on('close', onClose)
    // Node sends the headers together with the first bytes of the stream. So send an empty comment
    // immediately. Otherwise the client wouldn't know yet that the stream is open.
    this.output.write(':\n\n')
    void reply.type('text/event-stream').header('Cache-Control', 'no-cache').send(this.output)
  }

  send(event: string, data: unknown): void {
    this.output.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`)
  }

  end(): void {
    this.output.end()
  }
}
