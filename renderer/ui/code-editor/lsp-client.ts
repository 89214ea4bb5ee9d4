/*
 * Connects the text of an editor with its session on the language server. Changed code or settings
 * abort the running check and schedule a new one, whose result goes to the callbacks in
 * `Notifications`. Retries and new sessions are left to `LspSession`.
 */
import type { LspSettings } from '@/api/engine/language-service'
import { debounce } from 'es-toolkit'
import type { Diagnostic } from 'vscode-languageserver-protocol'
import { LspSession } from './lsp-session'

const PAUSE_IN_TYPING = 500

interface Notifications {
  onDiagnostics(diagnostics: Diagnostic[]): void
  onError(message: string): void
}

/**
 * Sends the code in an editor to the language server whenever the user pauses typing, and reports the errors
 * that the language server finds in the code.
 */
export class LspClient {
  readonly session: LspSession
  private code?: string
  private check?: AbortController
  private readonly checkSoon = debounce((code: string) => void this.diagnose(code), PAUSE_IN_TYPING)

  constructor(
    baseUrl: string,
    settings: LspSettings,
    private readonly notifications: Notifications,
  ) {
    this.session = new LspSession(baseUrl, settings)
  }

  updateCode(code: string): void {
    // Setting the same code again must not abort a check that is already running or waiting.
    if (code === this.code) return
    this.code = code
    this.session.updateInitialCode(code)
    this.check?.abort()
    this.checkSoon(code)
  }

  updateSettings(settings: LspSettings): void {
    this.session.updateSettings(settings)
    this.check?.abort()
    // Before the first `updateCode` there is nothing to check. An empty string is code too, hence
    // the comparison with undefined.
    if (this.code !== undefined) this.checkSoon(this.code)
  }

  dispose(): void {
    this.checkSoon.cancel()
    this.check?.abort()
    this.session.dispose()
  }

  private async diagnose(code: string): Promise<void> {
    const { signal } = (this.check = new AbortController())
    try {
      const { diagnostics } = await this.session.ask('diagnostics', { code }, signal)
      // An answer can arrive although its check was aborted. Without this test, errors in old code
      // would overwrite newer ones.
      if (!signal.aborted) this.notifications.onDiagnostics(diagnostics ?? [])
    } catch (error) {
      if (!signal.aborted) this.notifications.onError(error instanceof Error ? error.message : String(error))
    }
  }
}
