/*
 * Connects the code editor's HTTP routes to the language sessions. The editor first starts a
 * session and gets an id, which it puts into the path of each question. A question goes through
 * `askAboutCode`, and also through `askAboutPosition` if it concerns a place in the code; only the
 * resolving of a completion goes to the sessions directly. Each answer is wrapped in a field of
 * its own.
 */
import { join } from 'node:path'
import type { FullDocumentDiagnosticReport } from 'vscode-languageserver-protocol'
import { createInvalidRequestError, type Arguments } from '../../http/arguments'
import { getStateFolder } from '../../state/state'
import type { LocalRequestGroup } from '../local-request-group'
import { LanguageSessions } from './language-sessions'

/**
 * Handles the requests of the code editor about Python code, for example for completions. They are passed on
 * to pyright, a language server for Python. The responses contain only the requested data, without the fields
 * `code`, `data` and `message` that the engine's other responses have.
 */
export const languageRequests: LocalRequestGroup = ({ bare }, { state, workFolder }) => {
  // One object serves all the routes, since it holds the open sessions and the language server
  // they share. Its folder is emptied whenever a new server is started.
  const sessions = new LanguageSessions(join(getStateFolder(workFolder), 'language-service'))

  bare('POST', '/scheduler/lsp/session', async (args) => {
    const robotId = state.robots.get(args.text('project_id')).id
    // The modules are handed over as they are now. A module changed later is seen only by sessions
    // started after the change.
    const sessionId = await sessions.start({
      code: args.optionalText('code'),
      locale: args.optionalText('locale'),
      packageFolder: join(state.packageFolder, robotId),
      modules: state.modules.where((module) => module.robotId === robotId),
    })
    return { sessionId }
  })

  // Ending an unknown or already ended session does nothing and still gives an empty object.
  bare('DELETE', '/scheduler/lsp/session/:sessionId', async (args) => {
    await sessions.end(args.text('sessionId'))
    return {}
  })

  const addQuestion = (name: string, answer: (args: Arguments) => Promise<object>) =>
    bare('POST', `/scheduler/lsp/session/:sessionId/${name}`, answer)

  // The code travels with the question, so that the answer fits what the user sees. The language
  // server is told about it only if it differs from the session's last code.
  const askAboutCode = <Answer>(args: Arguments, method: string, details: object = {}) =>
    sessions.ask<Answer>(args.text('sessionId'), `textDocument/${method}`, details, args.optionalText('code'))

  // Line and character count from 0, as in the language server protocol. They are read one by one,
  // so other fields of the given position are not passed on.
  function askAboutPosition(args: Arguments, method: string, details: object = {}) {
    const given = args.record('position')
    const position = { line: given.wholeNumber('line'), character: given.wholeNumber('character') }
    return askAboutCode(args, method, { ...details, position })
  }

  // The server's report also has fields such as its kind; the editor gets only the list of
  // diagnostics.
  addQuestion('diagnostics', async (args) => ({
    diagnostics: (await askAboutCode<FullDocumentDiagnosticReport>(args, 'diagnostic')).items,
  }))
  addQuestion('hover', async (args) => ({ hover: await askAboutPosition(args, 'hover') }))
  addQuestion('signature', async (args) => ({ signatureHelp: await askAboutPosition(args, 'signatureHelp') }))
  addQuestion('completion', async (args) => ({ completionList: await askAboutPosition(args, 'completion') }))
  addQuestion('rename', async (args) => ({
    edits: await askAboutPosition(args, 'rename', { newName: args.text('newName') }),
  }))
  // The editor sends back an item from an earlier completion list, and the server adds details
  // such as the documentation. The whole item is passed on, because a server may keep data in it
  // that it needs to recognize the item. No code is sent, so the session's text stays as it was.
  addQuestion('completionresolve', async (args) => {
    const item = args.value('completionItem')
    if (typeof item !== 'object' || !item) {
      throw createInvalidRequestError('The argument "completionItem" is missing.')
    }
    return { completionItem: await sessions.ask(args.text('sessionId'), 'completionItem/resolve', item) }
  })
}
