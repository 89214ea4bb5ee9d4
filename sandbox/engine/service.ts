import type { FastifyReply, FastifyRequest } from 'fastify'
import type { WebSocket } from 'ws'
import type { EngineEvent } from '../../common/engine-events'
import type { Arguments } from './arguments'
import type { Executor } from './executor'
import type { State } from './state'
import type { TaskQueue } from './task-queue'
import type { TimeTriggers } from './time-triggers'

export interface Engine {
  workFolder: string
  state: State
  /** Its user works without the console, and is never asked to sign in. */
  isOffline: boolean
  /** Tells the main window, over the shell. */
  emit: (event: EngineEvent) => void
  executor: Executor
  taskQueue: TaskQueue
  timeTriggers: TimeTriggers
}

/** Returns the envelope's data. */
export type Handler = (args: Arguments, request: FastifyRequest, reply: FastifyReply) => unknown

/** Answers by itself: with a file, or a stream of events. */
export type BareHandler = (args: Arguments, reply: FastifyReply) => FastifyReply | void

export interface Service {
  get(path: string, handler: Handler): void
  post(path: string, handler: Handler): void
  bare(method: 'GET' | 'POST', path: string, handler: BareHandler): void
  socket(path: string, connected: (socket: WebSocket, args: Arguments) => void): void
}

/** Adds the requests of one family to the service. */
export type RequestFamily = (service: Service, engine: Engine) => void
