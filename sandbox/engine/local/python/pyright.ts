import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import { pathToFileURL } from 'node:url'
import {
  createMessageConnection,
  type ClientCapabilities,
  type ConfigurationParams,
  type MessageConnection,
} from 'vscode-languageserver-protocol/node'

interface PyrightOptions {
  /** Folder with the Python code that the user is editing, and with the Python modules of the robot. */
  folder: string
  packageFolder: string
  locale: string
}

const markdown = ['markdown' as const]

const capabilities: ClientCapabilities = {
  workspace: { configuration: true, workspaceFolders: true, workspaceEdit: { documentChanges: true } },
  textDocument: {
    diagnostic: { dynamicRegistration: true },
    publishDiagnostics: { tagSupport: { valueSet: [1, 2] } },
    hover: { contentFormat: markdown },
    completion: { completionItem: { documentationFormat: markdown } },
    signatureHelp: {
      signatureInformation: {
        documentationFormat: markdown,
        activeParameterSupport: true,
        parameterInformation: { labelOffsetSupport: true },
      },
    },
  },
}

/**
 * A running language server for Python. It ends when its input is closed, so it never runs longer than the
 * engine.
 */
export class Pyright {
  isRunning = true
  readonly ready: Promise<MessageConnection>
  private readonly child

  constructor(options: PyrightOptions) {
    const program = createRequire(import.meta.url).resolve('pyright/langserver.index.js')
    this.child = spawn(process.execPath, [program, '--stdio'], {
      stdio: ['pipe', 'pipe', 'ignore'],
      windowsHide: true,
    })
    const connection = createMessageConnection(this.child.stdout, this.child.stdin)
    const onEnd = () => {
      this.isRunning = false
      // Closing the connection rejects all requests that are still waiting for a response.
      connection.dispose()
    }
    this.child.on('error', onEnd).on('exit', onEnd)
    this.ready = initialize(connection, options)
  }

  stop(): void {
    this.isRunning = false
    this.child.kill()
  }
}

async function initialize(connection: MessageConnection, { folder, packageFolder, locale }: PyrightOptions) {
  const settings = { analysis: { extraPaths: [packageFolder], autoImportCompletions: false } }
  connection.onRequest('workspace/configuration', ({ items }: ConfigurationParams) =>
    items.map(({ section }) =>
      section === 'python' ? settings : section === 'python.analysis' ? settings.analysis : null,
    ),
  )
  // The language server also sends other requests. It expects a response to each of them, but needs no data.
  connection.onRequest(() => null)
  connection.listen()
  await connection.sendRequest('initialize', {
    processId: process.pid,
    locale: locale.startsWith('zh') ? 'zh-cn' : locale,
    workspaceFolders: [{ name: 'robot', uri: pathToFileURL(folder).href }],
    capabilities,
  })
  await connection.sendNotification('initialized', {})
  return connection
}
