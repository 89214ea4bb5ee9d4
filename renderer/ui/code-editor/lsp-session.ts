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
 * The session of one code editor on the language server. The first request starts the session. After a failed
 * request, the next one starts a new session.
 */
export class LspSession {
  private sessionId?: Promise<string>
  private initialCode = ''
  private readonly ending = new AbortController()

  constructor(
    private readonly baseUrl: string,
    private settings: LspSettings,
  ) {}

  /**
   * Uses new settings for the next requests. The settings of a session can't be changed, so the current
   * session is ended, and the next request starts a new one.
   */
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
   * Sends a request to the language server. Abort the request if its result is no longer needed: the browser
   * allows only six connections to the engine at a time, and waiting requests could prevent a robot from
   * being saved.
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

  /**
   * Aborts the pending requests. No request is needed to end the session, because the language server does
   * this itself after some time.
   */
  dispose(): void {
    this.ending.abort()
  }

  private async start(): Promise<string> {
    const request = { ...this.settings, code: this.initialCode }
    return (await startLspSession(this.baseUrl, request, this.ending.signal)).sessionId
  }
}
