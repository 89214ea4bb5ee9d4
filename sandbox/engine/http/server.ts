import { Readable } from 'node:stream'
import { setImmediate } from 'node:timers/promises'
import multipart from '@fastify/multipart'
import websocket from '@fastify/websocket'
import fastify, { type FastifyInstance, type FastifyRequest, type RouteHandlerMethod } from 'fastify'
import type { WebSocket } from 'ws'
import { DEFAULT_ROUTE_PORT, type SchedulerEvent } from '../../../common/engine-events'
import { getErrorCode } from '../base/error-code'
import { Failure } from '../base/failure'
import { translateForUser } from '../base/language'
import { Arguments } from './arguments'
import { listenOnLoopback } from './loopback'
import { BROWSER_ORIGIN, isFromClient } from './origins'
import type { Handler, Service } from './service'
import { addTestControls, type Guard } from './test-controls'

interface ServerOptions {
  addRequests: (service: Service) => void
  /**
   * Called before the handler of each request. Throws a Failure if the request must be rejected, for example
   * because nobody is signed in.
   */
  admit: (path: string) => void
  emit: (event: SchedulerEvent) => void
}

const BODY_LIMIT = 256 * 1024 * 1024

function allowOnlyClient(app: FastifyInstance, guard: Guard): void {
  app.addHook('onSend', async (_, reply) => {
    if (guard.isOff) void reply.removeHeader('Cache-Control')
  })
  app.addHook('onRequest', async (request, reply) => {
    if (!guard.isOff && !isFromClient(request)) return reply.code(403).send()
    const { origin } = request.headers
    if (origin !== BROWSER_ORIGIN) return
    reply.headers({
      'Access-Control-Allow-Origin': origin,
      'Access-Control-Expose-Headers': 'token',
      Vary: 'Origin',
    })
    if (request.method !== 'OPTIONS') return
    return reply
      .code(204)
      .headers({
        'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE',
        'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '',
        'Access-Control-Max-Age': '600',
      })
      .send()
  })
}

/**
 * Makes the server accept two kinds of requests that Fastify rejects by default: requests with the content
 * type JSON but without a body, and requests that contain a form. The client sends both.
 */
function readBodies(app: FastifyInstance): void {
  const parseJson = app.getDefaultJsonParser('error', 'ignore')
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) => {
    if (body) void parseJson(request, body.toString(), done)
    else done(null)
  })
  app.addContentTypeParser('application/x-www-form-urlencoded', { parseAs: 'string' }, (_, body, done) =>
    done(null, Object.fromEntries(new URLSearchParams(body.toString()))),
  )
}

function answerFailures(app: FastifyInstance): void {
  app.setErrorHandler((error, request, reply) => {
    if (!(error instanceof Failure)) {
      // Print unexpected errors, because Electron's main process writes the error output of the engine to a
      // log file.
      console.error(request.routeOptions.url, error)
      return reply.send(error)
    }
    const { text, code, status } = error
    const message = typeof text === 'string' ? text : translateForUser(request, text)
    return reply.code(status).send({ code, data: null, message })
  })
}

function argumentsOf({ params, query, body }: FastifyRequest): Arguments {
  return new Arguments(params, query, body)
}

const SLICE_LENGTH = 100_000

/**
 * Converts a long text to a JSON response in slices. The client receives the beginning early, and the server
 * can handle other requests between two slices.
 */
async function* serializeInSlices(longText: string): AsyncGenerator<string> {
  yield '{"code":"000000","message":"","data":"'
  for (let start = 0; start < longText.length; start += SLICE_LENGTH) {
    yield JSON.stringify(longText.slice(start, start + SLICE_LENGTH)).slice(1, -1)
    await setImmediate()
  }
  yield '"}'
}

function createJsonHandler(handler: Handler): RouteHandlerMethod {
  return async (request, reply) => {
    const data = await handler(argumentsOf(request), request, reply)
    if (typeof data === 'string' && data.length > SLICE_LENGTH) {
      // Forbid caching. The browser then reads the response only as fast as the page processes it. With
      // caching, it would read the whole response at once, even while the page is still busy displaying the
      // beginning.
      reply.header('Cache-Control', 'no-store')
      return reply.type('application/json; charset=utf-8').send(Readable.from(serializeInSlices(data)))
    }
    return { code: '000000', data: data ?? null, message: '' }
  }
}

/** The client regularly sends a ping through each of its WebSockets, and expects a response. */
function answerPings(socket: WebSocket): void {
  socket.on('message', (text) => {
    if (String(text) === '{"channel":"ping"}') socket.send('{"channel":"pong"}')
  })
}

function serviceOf(app: FastifyInstance, admit: ServerOptions['admit']): Service {
  const guardOf = (url: string) => ({ preHandler: async () => admit(url) })
  return {
    get: (url, handler) => app.get(url, guardOf(url), createJsonHandler(handler)),
    post: (url, handler) => app.post(url, guardOf(url), createJsonHandler(handler)),
    bare: (method, url, handler) =>
      app.route({
        method,
        url,
        ...guardOf(url),
        handler: (request, reply) => handler(argumentsOf(request), reply),
      }),
    socket: (url, connected) =>
      app.get(url, { websocket: true, ...guardOf(url) }, (socket, request) => {
        answerPings(socket)
        connected(socket, argumentsOf(request))
      }),
  }
}

async function buildApp({ addRequests, admit, emit }: ServerOptions): Promise<FastifyInstance> {
  const app = fastify({ bodyLimit: BODY_LIMIT })
  const guard = { isOff: false }
  await app.register(websocket)
  await app.register(multipart, { limits: { fileSize: Infinity } })
  allowOnlyClient(app, guard)
  readBodies(app)
  answerFailures(app)
  if (process.env.QUORVIX_TEST_CONTROLS) addTestControls(app, emit, guard)
  addRequests(serviceOf(app, admit))
  await app.ready()
  return app
}

/**
 * Starts the server and resolves to its port. This is the default port, or the next free port if the default
 * port is in use.
 */
export async function startHttpServer(options: ServerOptions): Promise<number> {
  const app = await buildApp(options)
  for (let port = Number(process.env.QUORVIX_FIRST_PORT) || DEFAULT_ROUTE_PORT; ; port++) {
    try {
      await listenOnLoopback(app, port)
      return port
    } catch (error) {
      if (getErrorCode(error) !== 'EADDRINUSE') throw error
    }
  }
}
