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
  /** Describes how the engine behaves while this variant is switched on. */
  description: string
  /** Only requests with a matching path are changed by this variant. */
  path: RegExp
  /** Changes the response before it is converted to JSON. `text` changes the JSON string instead. */
  changeResponse?: (answer: Answer, reply: FastifyReply) => void
  changeJson?: (json: string) => string
  /**
   * Changes the arguments of a request, as a JSON string. Reverses the change that `text` makes, so that the
   * engine recognizes its own ids.
   */
  changeRequest?: (json: string) => string
  /** Changes a message that the engine sends through the WebSocket of a run. */
  changeRunMessage?: (frame: RunEvent) => void
}

/**
 * Responses that differ from the usual ones of this engine, but that another engine may send. Tests use them
 * to show that the client understands these responses too.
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
 * Finds the variants with these names, which are separated by commas. An empty string means that the engine
 * behaves as usual.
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
 * Adds a request with which a test can switch on variants. Only requests of the client's pages are affected,
 * because the requests of the test itself rely on the usual responses.
 */
export function addResponseVariants(app: FastifyInstance): void {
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
