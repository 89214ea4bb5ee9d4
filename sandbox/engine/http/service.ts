import type { FastifyReply, FastifyRequest } from 'fastify'
import type { WebSocket } from 'ws'
import type { Arguments } from './arguments'

/** Returns the envelope's data. */
export type Handler = (args: Arguments, request: FastifyRequest, reply: FastifyReply) => unknown

/** Answers by itself: with a file, a stream of events, or JSON without an envelope. */
export type BareHandler = (args: Arguments, reply: FastifyReply) => FastifyReply | Promise<object> | void

export interface Service {
  get(path: string, handler: Handler): void
  post(path: string, handler: Handler): void
  bare(method: 'GET' | 'POST' | 'DELETE', path: string, handler: BareHandler): void
  socket(path: string, connected: (socket: WebSocket, args: Arguments) => void): void
}

/** Adds the requests of one family to the service. */
export type RequestFamily<Context> = (service: Service, context: Context) => void
