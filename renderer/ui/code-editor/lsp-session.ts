import {
  askLspSession,
  endLspSession,
  startLspSession,
  type LspQuestions,
  type LspSettings,
} from '@/api/engine/language-service'
import { t } from '@/foundation/i18n/i18n'
import { delay } from 'es-toolkit'

const WAITS_AFTER_FAILURE = [100, 200, 400, 800, 1600]

/** One editor's session with the language service: started by the first question, and anew after a failure. */
export class LspSession {
  private sessionId?: Promise<string>
  private initialCode = ''
  private readonly ending = new AbortController()

  constructor(
    private readonly baseUrl: string,
    private settings: LspSettings,
  ) {}

  /** A session keeps the settings that it was started with. */
  updateSettings(settings: LspSettings): void {
    this.settings = settings
    const ended = this.sessionId
    this.sessionId = undefined
    ended?.then((sessionId) => endLspSession(this.baseUrl, sessionId)).catch(() => {})
  }

  updateInitialCode(code: string): void {
    this.initialCode = code
  }

  /**
   * Abort a question whose answer is of no more use: a page has only six connections to the engine, and
   * questions that hang would leave none for saving.
   */
  async ask<Name extends keyof LspQuestions>(
    name: Name,
    question: LspQuestions[Name][0],
    withdrawn: AbortSignal,
  ): Promise<LspQuestions[Name][1]> {
    const signal = AbortSignal.any([withdrawn, this.ending.signal])
    for (const wait of WAITS_AFTER_FAILURE) {
      const sessionId = (this.sessionId ??= this.start())
      try {
        return await askLspSession(this.baseUrl, await sessionId, name, question, signal)
      } catch {
        signal.throwIfAborted()
        if (this.sessionId === sessionId) this.sessionId = undefined
      }
      await delay(wait, { signal })
    }
    throw new Error(t('codeEditor.noConnection'))
  }

  /** The service clears its side by itself. */
  dispose(): void {
    this.ending.abort()
  }

  private async start(): Promise<string> {
    const request = { ...this.settings, code: this.initialCode }
    return (await startLspSession(this.baseUrl, request, this.ending.signal)).sessionId
  }
}
