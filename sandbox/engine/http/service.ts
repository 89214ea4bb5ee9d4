import type { FastifyReply, FastifyRequest } from 'fastify'
import type { WebSocket } from 'ws'
import type { Arguments } from './arguments'

/**
 * Handles a request. The server sends the returned value to the client in the field `data` of the JSON
 * response.
 */
export type Handler = (args: Arguments, request: FastifyRequest, reply: FastifyReply) => unknown

/**
 * Handles a request and creates the whole response: a file, a stream of events, or JSON without the usual
 * fields `code`, `data` and `message`.
 */
export type BareHandler = (args: Arguments, reply: FastifyReply) => FastifyReply | Promise<object> | void

export interface Service {
  get(path: string, handler: Handler): void
  post(path: string, handler: Handler): void
  bare(method: 'GET' | 'POST' | 'DELETE', path: string, handler: BareHandler): void
  socket(path: string, connected: (socket: WebSocket, args: Arguments) => void): void
}

/**
 * A function that adds the handlers for a group of requests to the server, such as all requests about data
 * tables.
 */
export type RequestGroup<Context> = (service: Service, context: Context) => void
