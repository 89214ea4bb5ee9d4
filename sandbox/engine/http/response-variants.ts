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
  /** Describes what the engine does differently while this variant of its responses is switched on. */
  description: string
  /** The variant only changes requests with a matching path, and the responses to them. */
  path: RegExp
  /** Changes the response before it is converted to JSON. To change the JSON string, use `changeJson`. */
  changeResponse?: (answer: Answer, reply: FastifyReply) => void
  changeJson?: (json: string) => string
  /**
   * Changes the arguments of a request, which are passed as a JSON string. If `changeJson` changes ids in the
   * responses, this function restores them, so that the engine recognizes its own ids.
   */
  changeRequest?: (json: string) => string
  /** Changes a message that the engine sends through the WebSocket of a run. */
  changeRunMessage?: (frame: RunEvent) => void
}

/**
 * Another engine may send other responses than this one. These variants imitate such responses, so that tests
 * can check whether the client understands them too.
 */
const variants: Record<string, Variant> = {
  'no-file': {
    description: 'refuses to read a file that is not there with status 200 and a code',
    path: /^\/scheduler\/file\/read/,
    changeResponse: (answer, reply) => answer.code !== '000000' && refuse(answer, reply),
  },
  'no-table': {
    description: 'refuses to open a data table that is empty',
    path: /^\/scheduler\/datatable\/open/,
    changeResponse: (answer, reply) => isEmptyTable(answer.data) && refuse(answer, reply),
  },
  'plain-dialogs': {
    description: 'sends the texts of a custom dialog as "label": "Name", not as "label": { "value": "Name" }',
    path: /^\/scheduler\/executor\//,
    changeRunMessage: ({ data }) => {
      const option = data?.option
      if (!isPlainObject(option) || typeof option.design_interface !== 'string') return
      const design = JSON.parse(option.design_interface)
      design.formList = design.formList.map((control: object) => mapValues(control, plainText))
      option.design_interface = JSON.stringify(design)
    },
  },
  'long-ids': {
    description: 'has numbers of 19 digits for the ids of keys',
    path: /^\/api\/rpa-openapi\//,
    changeJson: (json) => json.replace(/"id":"(\d{16})"/g, '"id":$1187'),
    changeRequest: (json) => json.replace(/\b(\d{16})187\b/g, '$1'),
  },
}

function refuse(answer: Answer, reply: FastifyReply): void {
  void reply.code(200)
  Object.assign(answer, { code: '5001', data: null, message: 'Not found' })
}

function isEmptyTable(data: unknown): boolean {
  const table = data as { sheets: { data: unknown[] }[] } | null
  return table !== null && table.sheets.every((sheet) => !sheet.data.length)
}

function plainText(setting: unknown): unknown {
  return isPlainObject(setting) && typeof setting.value === 'string' ? setting.value : setting
}

/**
 * Returns the variants with these names, which are separated by commas. An empty string means that no variant
 * is switched on.
 */
function findVariants(names: string): Variant[] {
  return names
    .split(',')
    .filter(Boolean)
    .map((name) => {
      const variant = variants[name]
      if (!variant) throw new Failure(`There is no variant "${name}".`, { status: 400 })
      return variant
    })
}

/**
 * Adds a route with which tests can switch on variants of the responses. The variants only affect requests of
 * the client's pages, because the tests themselves rely on the usual responses to their own requests.
 */
export function letTestsChangeResponses(app: FastifyInstance): void {
  let chosen: Variant[] = []
  const variantsOf = ({ headers, url = '' }: Pick<IncomingMessage, 'headers' | 'url'>) =>
    chosen.filter(({ path }) => headers.origin && path.test(url))

  app.post<{ Body: { names: string } }>('/test/variants', ({ body }, reply) => {
    chosen = findVariants(body.names)
    return reply.code(204).send()
  })
  app.addHook('preHandler', async (request) => {
    for (const { changeRequest } of variantsOf(request)) {
      if (!changeRequest) continue
      request.query = JSON.parse(changeRequest(JSON.stringify(request.query)))
      request.body = request.body && JSON.parse(changeRequest(JSON.stringify(request.body)))
    }
  })
  app.addHook('preSerialization', async (request, reply, payload) => {
    if (isPlainObject(payload) && 'code' in payload) {
      for (const { changeResponse } of variantsOf(request)) {
        changeResponse?.(payload as unknown as Answer, reply)
      }
    }
    return payload
  })
  app.addHook('onSend', async (request, _, payload) =>
    typeof payload === 'string'
      ? variantsOf(request).reduce((json, { changeJson }) => changeJson?.(json) ?? json, payload)
      : payload,
  )
  app.websocketServer.on('connection', (socket, request) => {
    const send = socket.send.bind(socket) as (text: string) => void
    socket.send = (text: unknown) => {
      const variants = variantsOf(request)
      if (variants.length === 0) return send(String(text))
      const frame = JSON.parse(String(text))
      if (frame.data?.option) for (const variant of variants) variant.changeRunMessage?.(frame)
      send(JSON.stringify(frame))
    }
  })
}
