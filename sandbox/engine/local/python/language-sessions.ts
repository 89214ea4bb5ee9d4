import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { Failure } from '../../base/failure'
import { newId } from '../../base/new-id'
import type { PythonModule } from '../../state/rows/python-module'
import { listInstalledPackages } from './package-folder'
import { Pyright } from './pyright'

interface SessionRequest {
  code: string
  locale: string
  packageFolder: string
  /** The robot's Python modules, which the code in the editor can import. */
  modules: PythonModule[]
}

/**
 * Maximum number of open sessions. The code editor rarely ends its sessions, so the engine ends the oldest
 * ones. If the editor still needs an ended session, it starts a new one.
 */
const MOST_SESSIONS = 4
/**
 * Name of the file with the code that the user is editing. Because of the hyphen, no Python module of the
 * robot can have the same name.
 */
const OPEN_TEXT = 'open-text.py'
/**
 * Declares the variables that the engine adds to each Python module when it runs a robot. Otherwise the code
 * editor would report these variables as unknown.
 */
const GIVEN_NAMES = 'from typing import Any\ngv: Any\nargs: Any\n'

const isImportable = (name: string) => /^[\p{ID_Start}_]\p{ID_Continue}*$/u.test(name)

/**
 * Returns the settings that the language server reads only when it starts. If a session needs other settings,
 * a new language server has to be started.
 */
const serverSettingsOf = ({ locale, packageFolder }: SessionRequest) =>
  JSON.stringify([locale, packageFolder, listInstalledPackages(packageFolder)])

/**
 * The sessions of the code editor. Each session has a folder with the code that the user is editing. All
 * sessions share one language server, which is started for the first session.
 */
export class LanguageSessions {
  private server?: { pyright: Pyright; setting: string }
  private readonly sessions = new Map<string, SessionRequest & { version: number }>()

  constructor(private readonly folder: string) {}

  async start(request: SessionRequest): Promise<string> {
    const connection = await this.serverFor(request).ready
    const id = newId()
    const write = (file: string, text: string) => writeFileSync(join(this.folder, id, file), text)
    mkdirSync(join(this.folder, id), { recursive: true })
    for (const { name, content } of request.modules) if (isImportable(name)) write(`${name}.py`, content)
    write('__builtins__.pyi', GIVEN_NAMES)
    write(OPEN_TEXT, '')
    this.sessions.set(id, { ...request, version: 0 })
    await connection.sendNotification('textDocument/didOpen', {
      textDocument: { uri: this.uriOf(id), languageId: 'python', version: 0, text: request.code },
    })

    for (const old of [...this.sessions.keys()].slice(0, -MOST_SESSIONS)) await this.end(old)
    return id
  }

  async end(id: string): Promise<void> {
    if (!this.sessions.delete(id)) return
    rmSync(join(this.folder, id), { recursive: true, force: true })
    const connection = await this.server?.pyright.ready
    await connection?.sendNotification('textDocument/didClose', { textDocument: { uri: this.uriOf(id) } })
  }

  /**
   * Sends a question about the code of a session to the language server. If `code` is given, the user may
   * have changed the code, so the language server gets the new code first.
   */
  async ask<Answer>(id: string, method: string, details: object, code?: string): Promise<Answer> {
    const session = this.sessions.get(id)
    if (!session || !this.server?.pyright.isRunning || this.server.setting !== serverSettingsOf(session)) {
      throw new Failure('This session is over.', { status: 404 })
    }
    const connection = await this.server.pyright.ready
    const uri = this.uriOf(id)
    if (code !== undefined && code !== session.code) {
      session.code = code
      await connection.sendNotification('textDocument/didChange', {
        textDocument: { uri, version: ++session.version },
        contentChanges: [{ text: code }],
      })
    }
    return connection.sendRequest(method, { ...details, textDocument: { uri } })
  }

  private uriOf(id: string): string {
    return pathToFileURL(join(this.folder, id, OPEN_TEXT)).href
  }

  private serverFor(request: SessionRequest): Pyright {
    const setting = serverSettingsOf(request)
    if (this.server?.pyright.isRunning && this.server.setting === setting) return this.server.pyright
    this.server?.pyright.stop()
    this.sessions.clear()
    rmSync(this.folder, { recursive: true, force: true })
    mkdirSync(this.folder, { recursive: true })
    this.server = { pyright: new Pyright({ ...request, folder: this.folder }), setting }
    return this.server.pyright
  }
}
