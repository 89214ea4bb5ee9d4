import { join } from 'node:path'
import type { FullDocumentDiagnosticReport } from 'vscode-languageserver-protocol'
import { malformed, type Arguments } from '../../http/arguments'
import { stateFolder } from '../../state/state'
import type { LocalFamily } from '../family'
import { LanguageSessions } from './language-sessions'

/** Relays the code editor's questions to pyright; the answers go back without an envelope. */
export const languageRequests: LocalFamily = ({ bare }, { state, workFolder }) => {
  const sessions = new LanguageSessions(join(stateFolder(workFolder), 'language-service'))

  bare('POST', '/scheduler/lsp/session', async (args) => {
    const robotId = state.robots.get(args.text('project_id')).id
    const sessionId = await sessions.start({
      code: args.optional('code'),
      locale: args.optional('locale'),
      packageFolder: join(state.packageFolder, robotId),
      modules: state.modules.where((module) => module.robotId === robotId),
    })
    return { sessionId }
  })

  bare('DELETE', '/scheduler/lsp/session/:sessionId', async (args) => {
    await sessions.end(args.text('sessionId'))
    return {}
  })

  const question = (name: string, answer: (args: Arguments) => Promise<object>) =>
    bare('POST', `/scheduler/lsp/session/:sessionId/${name}`, answer)

  const aboutText = <Answer>(args: Arguments, method: string, details: object = {}) =>
    sessions.ask<Answer>(args.text('sessionId'), `textDocument/${method}`, details, args.optional('code'))

  function aboutPlace(args: Arguments, method: string, details: object = {}) {
    const place = args.record('position')
    const position = { line: place.wholeNumber('line'), character: place.wholeNumber('character') }
    return aboutText(args, method, { ...details, position })
  }

  question('diagnostics', async (args) => ({
    diagnostics: (await aboutText<FullDocumentDiagnosticReport>(args, 'diagnostic')).items,
  }))
  question('hover', async (args) => ({ hover: await aboutPlace(args, 'hover') }))
  question('signature', async (args) => ({ signatureHelp: await aboutPlace(args, 'signatureHelp') }))
  question('completion', async (args) => ({ completionList: await aboutPlace(args, 'completion') }))
  question('rename', async (args) => ({
    edits: await aboutPlace(args, 'rename', { newName: args.text('newName') }),
  }))
  question('completionresolve', async (args) => {
    const item = args.value('completionItem')
    if (typeof item !== 'object' || !item) throw malformed('The argument "completionItem" is missing.')
    return { completionItem: await sessions.ask(args.text('sessionId'), 'completionItem/resolve', item) }
  })
}
