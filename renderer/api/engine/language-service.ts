import type * as Lsp from 'vscode-languageserver-protocol'

interface Place {
  code: string
  position: Lsp.Position
}

/** What a session can be asked, by the last part of the address. Each question carries the whole text. */
export interface LspQuestions {
  diagnostics: [{ code: string }, { diagnostics: Lsp.Diagnostic[] | null }]
  hover: [Place, { hover: Lsp.Hover | null }]
  rename: [Place & { newName: string }, { edits: Lsp.WorkspaceEdit | null }]
  signature: [Place, { signatureHelp: Lsp.SignatureHelp | null }]
  completion: [Place, { completionList: Lsp.CompletionList | null }]
  completionresolve: [{ completionItem: Lsp.CompletionItem }, { completionItem: Lsp.CompletionItem | null }]
}

export interface LspSettings {
  strictMode?: boolean
  /** Options of the service itself. */
  configOverrides?: Record<string, unknown>
  locale: string
  projectId: string
}

const headers = { 'Content-Type': 'application/json' }

/** This service answers without an envelope, and its failures are no matter for a toast. */
async function post<Answer>(address: string, body: object, signal: AbortSignal): Promise<Answer> {
  const response = await fetch(address, { method: 'POST', headers, body: JSON.stringify(body), signal })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  return response.json()
}

export const startLspSession = (
  baseUrl: string,
  { strictMode, configOverrides = {}, locale, projectId, code }: LspSettings & { code: string },
  signal: AbortSignal,
) =>
  post<{ sessionId: string }>(
    `${baseUrl}/lsp/session`,
    {
      ...(strictMode && { type_checking_mode: 'strict' }),
      code,
      config_overrides: configOverrides,
      locale,
      project_id: projectId,
    },
    signal,
  )

export const askLspSession = <Name extends keyof LspQuestions>(
  baseUrl: string,
  sessionId: string,
  name: Name,
  question: LspQuestions[Name][0],
  signal: AbortSignal,
) => post<LspQuestions[Name][1]>(`${baseUrl}/lsp/session/${sessionId}/${name}`, question, signal)

/** Nobody waits for that. */
export const endLspSession = (baseUrl: string, sessionId: string) =>
  void fetch(`${baseUrl}/lsp/session/${sessionId}`, { method: 'DELETE', headers }).catch(() => {})
