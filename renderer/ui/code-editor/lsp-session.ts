import {
  sendLspRequest,
  endLspSession,
  startLspSession,
  type LspRequests,
  type LspSettings,
} from '@/api/engine/language-service'
import { t } from '@/foundation/i18n/i18n'
import { delay } from 'es-toolkit'

const WAITS_AFTER_FAILURE = [100, 200, 400, 800, 1600]

/**
 * The session of one editor with the language service. The first request starts the session. After a failure,
 * the next request starts a new one.
 */
export class LspSession {
  private sessionId?: Promise<string>
  private initialCode = ''
  private readonly ending = new AbortController()

  constructor(
    private readonly baseUrl: string,
    private settings: LspSettings,
  ) {}

  /** Ends the session, because a session can't change its settings. The next request starts a new one. */
  updateSettings(settings: LspSettings): void {
    this.settings = settings
    const oldSessionId = this.sessionId
    this.sessionId = undefined
    oldSessionId?.then((sessionId) => endLspSession(this.baseUrl, sessionId)).catch(() => {})
  }

  updateInitialCode(code: string): void {
    this.initialCode = code
  }

  /**
   * Sends a request to the language service. The caller should abort a request whose result is no longer
   * needed: a page has only six connections to the engine, and requests that hang could block the saving of a
   * robot.
   */
  async ask<Name extends keyof LspRequests>(
    name: Name,
    question: LspRequests[Name][0],
    cancellation: AbortSignal,
  ): Promise<LspRequests[Name][1]> {
    const signal = AbortSignal.any([cancellation, this.ending.signal])
    for (const wait of WAITS_AFTER_FAILURE) {
      const sessionId = (this.sessionId ??= this.start())
      try {
        return await sendLspRequest(this.baseUrl, await sessionId, name, question, signal)
      } catch {
        signal.throwIfAborted()
        if (this.sessionId === sessionId) this.sessionId = undefined
      }
      await delay(wait, { signal })
    }
    throw new Error(t('codeEditor.noConnection'))
  }

  /** Aborts the open requests. The language service ends the session by itself after some time. */
  dispose(): void {
    this.ending.abort()
  }

  private async start(): Promise<string> {
    const request = { ...this.settings, code: this.initialCode }
    return (await startLspSession(this.baseUrl, request, this.ending.signal)).sessionId
  }
}
