import type * as Lsp from 'vscode-languageserver-protocol'

interface CodePosition {
  code: string
  position: Lsp.Position
}

/**
 * The requests that the code editor can send to the language server, which analyses Python code. Each entry
 * contains the type of the request and the type of the response.
 */
export interface LspRequests {
  diagnostics: [{ code: string }, { diagnostics: Lsp.Diagnostic[] | null }]
  hover: [CodePosition, { hover: Lsp.Hover | null }]
  rename: [CodePosition & { newName: string }, { edits: Lsp.WorkspaceEdit | null }]
  signature: [CodePosition, { signatureHelp: Lsp.SignatureHelp | null }]
  completion: [CodePosition, { completionList: Lsp.CompletionList | null }]
  completionresolve: [{ completionItem: Lsp.CompletionItem }, { completionItem: Lsp.CompletionItem | null }]
}

export interface LspSettings {
  strictMode?: boolean
  /** Additional options of the language server. */
  configOverrides?: Record<string, unknown>
  locale: string
  projectId: string
}

const headers = { 'Content-Type': 'application/json' }

/**
 * Sends a request to the language server. Don't use the usual HTTP client, because it expects a result code
 * in each response, and shows failures to the user.
 */
async function post<Result>(address: string, body: object, signal: AbortSignal): Promise<Result> {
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

export const sendLspRequest = <Name extends keyof LspRequests>(
  baseUrl: string,
  sessionId: string,
  name: Name,
  request: LspRequests[Name][0],
  signal: AbortSignal,
): Promise<LspRequests[Name][1]> =>
  post<LspRequests[Name][1]>(`${baseUrl}/lsp/session/${sessionId}/${name}`, request, signal)

/** Ends a session of the language server, without waiting for the response. */
export const endLspSession = (baseUrl: string, sessionId: string): void =>
  void fetch(`${baseUrl}/lsp/session/${sessionId}`, { method: 'DELETE', headers }).catch(() => {})
