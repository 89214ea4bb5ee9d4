/*
 * Connects a client to the picker through two WebSocket endpoints and a few HTTP routes. Each
 * connection gets its own abort signal, operation and recorder, while the language, the prepared
 * replies and the smart pick are shared by all connections. A request that asks for an element or
 * image ends with one result or error, and the connection is then closed. Recording commands
 * instead run one after another and leave the connection open for later signals.
 */
import type { WebSocket } from 'ws'
import { CV_PICKER_PATH, PICKER_PATH, type PickReply } from '../../../../common/picker-protocol'
import { Failure } from '../../base/failure'
import { type Language, getRequestLanguage } from '../../base/language'
import { type Arguments, createInvalidRequestError } from '../../http/arguments'
import type { LocalRequestGroup } from '../local-request-group'
import { listenForCommands } from '../runs/run-messages'
import { readScrapingData, letUserSelectDataToScrape } from './scraping-picks'
import { NO_DESKTOP, createSampleElement, createSampleImage, samplePoint } from './desktop-samples'
import { pickElement, letUserSelectSimilarElements, highlightElement } from './element-picks'
import { parseElementDescription, createGlobalVariableResolver } from './given-element'
import { Cancelled, type Operation } from './pointing'
import { Recorder } from './recorder'
import { getBrowserErrorReason } from './sandbox-browser'
import { sendPreparedReplies } from './scripted-answers'
import { SmartPick } from './smart-pick'

type Answer = (operation: Operation, request: Arguments) => object | Promise<object>

const answerAboutElements: Answer = (operation, request) => {
  const [sign, type] = [request.text('pick_sign'), request.optionalText('pick_type')]
  const [given, read] = [
    parseElementDescription(request.optionalText('data')),
    createGlobalVariableResolver(request),
  ]
  // An element without a type passes, like a web element. This check comes before the sign is
  // examined, so a desktop element is refused even with START.
  if (given.type && given.type !== 'web') throw new Failure(NO_DESKTOP)
  if (sign === 'VALIDATE' || sign === 'HIGHLIGHT') return highlightElement(operation, given, read)
  if (sign === 'GAIN') return readScrapingData(operation, given, read)
  if (sign !== 'START') throw createInvalidRequestError(`The picker knows no "${sign}".`)
  if (type === 'BATCH') return letUserSelectDataToScrape(operation, given, read)
  if (type === 'SIMILAR') return letUserSelectSimilarElements(operation, given, read)
  if (type === 'POINT') return samplePoint
  if (type === 'CV') return createSampleImage(operation.language, false)
  // The types handled above have already returned, so `pick_mode` can't turn, for example, a BATCH
  // request into a desktop sample.
  const isDesktop = type === 'WINDOW' || request.optionalText('pick_mode') === 'WinPick'
  return isDesktop ? createSampleElement(operation.language, type) : pickElement(operation)
}

const answerAboutImages: Answer = ({ language }, request) => {
  const sign = request.text('pick_sign')
  if (sign === 'VALIDATE') throw new Failure(NO_DESKTOP)
  return createSampleImage(language, sign === 'DESIGNATE')
}

/**
 * `Cancelled` has to be tested first, because it is also an `Error` and would otherwise be shown
 * as a browser error.
 */
function failureReply(error: unknown, language: Language): PickReply {
  if (error instanceof Cancelled) return { key: 'cancel', data: '' }
  const text = error instanceof Failure ? error.text : getBrowserErrorReason(error)
  return { key: 'error', data: '', err_msg: typeof text === 'string' ? text : text[language] }
}

export const pickerRequests: LocalRequestGroup = ({ post, socket }, { browser }) => {
  const smartPick = new SmartPick()
  const scripts: Arguments[] = []
  let language: Language = 'zh-CN'

  const serve = (answer: Answer) => (page: WebSocket) => {
    const leaving = new AbortController()
    // The language is copied when the client connects. A later change applies only to new
    // connections.
    const operation = { browser, language, signal: leaving.signal }
    const reply = (frame: PickReply) => page.send(JSON.stringify(frame))
    // `data` is JSON text inside a JSON message, so the client has to parse twice. Without data,
    // `JSON.stringify` returns undefined, and an empty string is sent.
    const send = (key: PickReply['key'], data?: object) => reply({ key, data: JSON.stringify(data) ?? '' })
    const fail = (error: unknown) => reply(failureReply(error, operation.language))

    // Each command starts only after the previous one has finished. Otherwise two commands could
    // both replace the recorder's watcher, and one watcher would never be stopped. The `catch`
    // keeps the chain usable after a failed command.
    let recorded = Promise.resolve()
    function record(action: string): void {
      recorded = recorded.then(() => recorder.obey(action)).catch(fail)
    }
    // The recorder receives `record`, so that F4 and Escape pressed in the browser wait in the
    // same queue as the client's commands.
    const recorder: Recorder = new Recorder(operation, send, record)

    async function respond(request: Arguments): Promise<void> {
      // A prepared script is used up by the next request on either endpoint, whatever that request
      // asks for.
      const script = scripts.shift()
      if (script) return sendPreparedReplies(page, script)
      if (request.optionalText('pick_sign') === 'RECORD') return record(request.optionalText('record_action'))
      const action = request.optionalText('smart_component_action')
      // Confirm that the engine has received the request. The result, such as the selected element, is sent
      // later in a second message.
      if (['START', 'GAIN'].includes(request.optionalText('pick_sign')) && !action) send('success')
      try {
        send('success', await (action ? smartPick.obey(operation, action) : answer(operation, request)))
      } catch (error) {
        // The error isn't thrown again, so the connection is closed after a failure too.
        fail(error)
      }
      // Close the connection, because only then does the data scraping window regard the selection as
      // finished.
      page.close()
    }
    listenForCommands(
      page,
      (request) => request.optionalText('pick_sign') && void respond(request).catch(fail),
    )
    // This ends a selection that is still waiting for a click, and makes the recorder stop
    // watching the browser.
    page.on('close', () => leaving.abort())
  }

  socket(`/${PICKER_PATH}`, serve(answerAboutElements))
  socket(`/${CV_PICKER_PATH}`, serve(answerAboutImages))
  // The element picker is a part of this engine, so it doesn't have to be started. But remember the user's
  // language, because the messages on the picker's WebSocket don't contain it.
  post('/scheduler/picker/start', (_, request) => void (language = getRequestLanguage(request)))
  post('/scheduler/picker/stop', () => null)

  if (!process.env.QUORVIX_TEST_CONTROLS) return
  post('/test/picker/script', (script) => void scripts.push(script))
  post('/test/picker/browser', () => browser.debuggingAddress())
}
