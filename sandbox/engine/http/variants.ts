/*
 * Lets a test choose other ways in which the engine answers the pages of the client. A request to
 * `/test/variants` replaces the current choice, which all hooks and sockets of this server share.
 * A chosen variant applies to requests that have an `Origin` header and a matching path. Its
 * functions act at different stages: on the query and body before the handler runs, on the
 * response object before it is serialized, on the finished JSON text, and on the frames sent
 * through a socket.
 */
import type { IncomingMessage } from 'node:http'
import { isPlainObject, mapValues } from 'es-toolkit'
import type { FastifyInstance, FastifyReply } from 'fastify'
import type { RunEvent } from '../../../common/run-protocol'
import { Failure } from '../base/failure'

interface Answer {
  code: string
  data: unknown
  message?: string
}

interface Variant {
  /** What the engine then does. */
  means: string
  /** Of the requests that it bears on. */
  path: RegExp
  /** Changes an answer, or its text. */
  answer?: (answer: Answer, reply: FastifyReply) => void
  text?: (json: string) => string
  /** Turns what the client sends back into what this engine knows. */
  question?: (json: string) => string
  /** Changes a frame of their socket. */
  frame?: (frame: RunEvent) => void
}

/** Other answers that an engine may give where this one has habits of its own. */
const variants: Record<string, Variant> = {
  'no-file': {
    means: 'refuses to read a file that is not there with status 200 and a code',
    path: /^\/scheduler\/file\/read/,
    answer: (answer, reply) => answer.code !== '000000' && refuse(answer, reply),
  },
  'no-table': {
    means: 'refuses to open a data table that is empty',
    path: /^\/scheduler\/datatable\/open/,
    answer: (answer, reply) => isEmptyTable(answer.data) && refuse(answer, reply),
  },
  'plain-dialogs': {
    means: 'sends the texts of a custom dialog as "label": "Name", not as "label": { "value": "Name" }',
    path: /^\/scheduler\/executor\//,
    // The design is JSON text inside the frame, so it has to be parsed, changed and turned into
    // text again. Frames without such a text stay as they are.
    frame: ({ data }) => {
      const option = data?.option
      if (!isPlainObject(option) || typeof option.design_interface !== 'string') return
      const design = JSON.parse(option.design_interface)
      design.formList = design.formList.map((control: object) => mapValues(control, plainText))
      option.design_interface = JSON.stringify(design)
    },
  },
  'long-ids': {
    means: 'has numbers of 19 digits for the ids of keys',
    path: /^\/api\/rpa-openapi\//,
    // The pattern has only one group, so `$1187` means group 1 followed by the digits 187. The
    // quotes disappear too: `"id":"1234567890123456"` becomes `"id":1234567890123456187`, which is
    // too large for a JavaScript number to hold exactly.
    text: (json) => json.replace(/"id":"(\d{16})"/g, '"id":$1187'),
    // Removes the added digits, so that handlers find the id they know. This works for an id sent
    // as text. An id sent as a number was already rounded when the body was parsed, and no longer
    // ends in 187.
    question: (json) => json.replace(/\b(\d{16})187\b/g, '$1'),
  },
}

/**
 * Changes the given object instead of returning a new one, because the `preSerialization` hook
 * passes on that same object.
 */
function refuse(answer: Answer, reply: FastifyReply): void {
  void reply.code(200)
  Object.assign(answer, { code: '5001', data: null, message: 'Not found' })
}

/**
 * With `null` as data there is no table to judge, so such an answer stays unchanged. A table
 * counts as empty only if none of its sheets has rows; one without sheets also counts.
 */
function isEmptyTable(data: unknown): boolean {
  const table = data as { sheets: { data: unknown[] }[] } | null
  return table !== null && table.sheets.every((sheet) => !sheet.data.length)
}

/**
 * Unwraps only objects whose `value` is text: `{ value: 'Name' }` becomes `'Name'`, but `{ value:
 * 5 }` stays an object.
 */
function plainText(setting: unknown): unknown {
  return isPlainObject(setting) && typeof setting.value === 'string' ? setting.value : setting
}

/** Takes names between commas; without any the engine answers as usual. */
function chosenFrom(names: string): Variant[] {
  return names
    .split(',')
    .filter(Boolean)
    .map((name) => {
      const variant = variants[name]
      if (!variant) throw new Failure(`There is no variant "${name}".`, { status: 400 })
      return variant
    })
}

/** Only pages get the other answers: a test's own requests count on the usual ones. */
export function addVariants(app: FastifyInstance): void {
  let chosen: Variant[] = []
  const variantsOf = ({ headers, url = '' }: Pick<IncomingMessage, 'headers' | 'url'>) =>
    chosen.filter(({ path }) => headers.origin && path.test(url))

  app.post<{ Body: { names: string } }>('/test/variants', ({ body }, reply) => {
    // An unknown name throws before the assignment, so the previous choice then remains in force.
    chosen = chosenFrom(body.names)
    return reply.code(204).send()
  })
  app.addHook('preHandler', async (request) => {
    for (const { question } of variantsOf(request)) {
      if (!question) continue
      request.query = JSON.parse(question(JSON.stringify(request.query)))
      // A missing body must be skipped, because `JSON.stringify(undefined)` returns no text that
      // `question` could change.
      request.body = request.body && JSON.parse(question(JSON.stringify(request.body)))
    }
  })
  app.addHook('preSerialization', async (request, reply, payload) => {
    // Bare responses without a `code` don't have the fields that the variants change.
    if (isPlainObject(payload) && 'code' in payload) {
      for (const { answer } of variantsOf(request)) answer?.(payload as unknown as Answer, reply)
    }
    return payload
  })
  // Streams and buffers pass unchanged. If several variants change the text, each gets the result
  // of the one before it.
  app.addHook('onSend', async (request, _, payload) =>
    typeof payload === 'string'
      ? variantsOf(request).reduce((json, { text }) => text?.(json) ?? json, payload)
      : payload,
  )
  app.websocketServer.on('connection', (socket, request) => {
    // Keeps the original method, bound to its socket, because the next statement replaces it.
    const send = socket.send.bind(socket) as (text: string) => void
    socket.send = (text: unknown) => {
      // Looked up for each frame, so a new choice also affects sockets that are already open.
      const variants = variantsOf(request)
      if (variants.length === 0) return send(String(text))
      const frame = JSON.parse(String(text))
      if (frame.data?.option) for (const variant of variants) variant.frame?.(frame)
      send(JSON.stringify(frame))
    }
  })
}
