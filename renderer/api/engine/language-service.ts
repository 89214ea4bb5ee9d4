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
  locale: string
  projectId: string
}

/** This service answers without an envelope, and its failures are no matter for a toast. */
async function post<Answer>(address: string, body: object, signal: AbortSignal): Promise<Answer> {
  const headers = { 'Content-Type': 'application/json' }
  const response = await fetch(address, { method: 'POST', headers, body: JSON.stringify(body), signal })
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  return response.json()
}

export const startLspSession = (
  baseUrl: string,
  { code, locale, projectId }: LspSettings & { code: string },
  signal: AbortSignal,
) =>
  post<{ sessionId: string }>(
    `${baseUrl}/lsp/session`,
    { code, config_overrides: {}, locale, project_id: projectId },
    signal,
  )

export const askLspSession = <Name extends keyof LspQuestions>(
  baseUrl: string,
  sessionId: string,
  name: Name,
  question: LspQuestions[Name][0],
  signal: AbortSignal,
) => post<LspQuestions[Name][1]>(`${baseUrl}/lsp/session/${sessionId}/${name}`, question, signal)
