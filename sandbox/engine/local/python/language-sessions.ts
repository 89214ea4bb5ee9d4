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
  /** The Python modules of the robot, which the edited code can import. */
  modules: PythonModule[]
}

/**
 * Clients rarely end their sessions, so the engine ends the oldest ones. If a client still needs an ended
 * session, the client starts a new one.
 */
const MOST_SESSIONS = 4
/**
 * File that contains the edited code. Because of the hyphen, no module of the robot can have the same name.
 */
const OPEN_TEXT = 'open-text.py'
/** Declares the variables that each module gets when the robot runs. */
const GIVEN_NAMES = 'from typing import Any\ngv: Any\nargs: Any\n'

const isImportable = (name: string) => /^[\p{ID_Start}_]\p{ID_Continue}*$/u.test(name)

/**
 * Settings that a language server reads only when it starts. A session with other settings needs a new
 * server.
 */
const serverSettingsOf = ({ locale, packageFolder }: SessionRequest) =>
  JSON.stringify([locale, packageFolder, listInstalledPackages(packageFolder)])

/**
 * The sessions of the code editor. Each session has its own folder, which contains the edited code. One
 * language server handles all sessions. It is started for the first session.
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
   * Sends a question about the session's code to the language server. If `code` is given, it first replaces
   * the session's code.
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
