export interface EndpointInfo {
  ok: boolean
  /** Ends in the version segment. */
  root: string
  chatUrl: string
  modelsUrl: string
  isLocal: boolean
  errorKey: '' | 'probe.urlRequired' | 'probe.urlSchemeMissing' | 'probe.urlInvalid'
  warnKey: '' | 'probe.warnInsecureHttp'
}

const LOCAL_HOSTS = ['localhost', '127.0.0.1', '0.0.0.0', '::1', '[::1]']

export const endpointPresets = [
  { name: 'Ollama', url: 'http://localhost:11434/v1' },
  { name: 'LM Studio', url: 'http://localhost:1234/v1' },
]

/** Addresses only: anybody can own a name such as 10.example.com. */
const isPrivateHost = (host: string) => /^(10\.\d+|192\.168|172\.(1[6-9]|2\d|3[01]))\.\d+\.\d+$/.test(host)

const isLocalHost = (host: string) =>
  LOCAL_HOSTS.includes(host) || /\.(localhost|local)$/.test(host) || isPrivateHost(host)

function unusable(errorKey: EndpointInfo['errorKey']): EndpointInfo {
  return { ok: false, root: '', chatUrl: '', modelsUrl: '', isLocal: false, errorKey, warnKey: '' }
}

function versionPath(pathname: string): string {
  const path = pathname
    .replace(/\/+$/, '')
    .replace(/\/chat\/completions$/i, '')
    .replace(/\/models$/i, '')
  return /^.*?\/v\d+([.-]\d+)*/i.exec(path)?.[0] ?? `${path}/v1`
}

/** The addresses to ask, from whichever of a model server's addresses the user has typed. */
export function normalizeEndpoint(typed: string): EndpointInfo {
  const text = typed.trim()
  if (!text) return unusable('probe.urlRequired')
  if (!/^https?:\/\//i.test(text)) return unusable('probe.urlSchemeMissing')
  if (!URL.canParse(text)) return unusable('probe.urlInvalid')
  const { protocol, origin, hostname, pathname } = new URL(text)
  const root = origin + versionPath(pathname)
  const isLocal = isLocalHost(hostname)
  return {
    ok: true,
    root,
    chatUrl: `${root}/chat/completions`,
    modelsUrl: `${root}/models`,
    isLocal,
    errorKey: '',
    warnKey: protocol === 'http:' && !isLocal ? 'probe.warnInsecureHttp' : '',
  }
}

export function maskApiKey(apiKey: string): string {
  const key = apiKey.trim()
  const prefix = /^(sk|pk|key)-/i.exec(key)?.[0] ?? ''
  return key && `${prefix}****${key.length - prefix.length > 4 ? key.slice(-4) : ''}`
}

/** What a test is made with. */
export interface ProbeTarget {
  endpoint: EndpointInfo
  model: string
  apiKey: string
}

/** Tells whether values are those that were tested, without holding the key. */
export async function endpointSignature({ endpoint, model, apiKey }: ProbeTarget): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(apiKey))
  return [endpoint.root, model, btoa(String.fromCharCode(...new Uint8Array(digest)))].join('|')
}
