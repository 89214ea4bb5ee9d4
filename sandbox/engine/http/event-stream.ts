import { PassThrough } from 'node:stream'
import type { FastifyReply } from 'fastify'

/** Answers with a stream of events, which stays open until the page leaves. */
export class EventStream {
  private readonly output = new PassThrough()

  constructor(reply: FastifyReply, closed: () => void) {
    this.output.on('close', closed)
    // The headers only leave with the first bytes; a comment lets the page know at once that it listens.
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
