export interface EndpointInfo {
  ok: boolean
  /** Base address of the API with its version, such as `http://localhost:11434/v1`. */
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

/**
 * Whether the host is an IP address of a private network, such as 10.0.0.5. Other names may begin with the
 * same numbers: 10.example.com can be a public server.
 */
const isPrivateHost = (host: string) => /^(10\.\d+|192\.168|172\.(1[6-9]|2\d|3[01]))\.\d+\.\d+$/.test(host)

const isLocalHost = (host: string) =>
  LOCAL_HOSTS.includes(host) || /\.(localhost|local)$/.test(host) || isPrivateHost(host)

function invalidEndpoint(errorKey: EndpointInfo['errorKey']): EndpointInfo {
  return { ok: false, root: '', chatUrl: '', modelsUrl: '', isLocal: false, errorKey, warnKey: '' }
}

function versionPath(pathname: string): string {
  const path = pathname
    .replace(/\/+$/, '')
    .replace(/\/chat\/completions$/i, '')
    .replace(/\/models$/i, '')
  return /^.*?\/v\d+([.-]\d+)*/i.exec(path)?.[0] ?? `${path}/v1`
}

/**
 * Returns the addresses of a language model's API. The user may type any address of the model's server, for
 * example with or without "/v1".
 */
export function normalizeEndpoint(typedUrl: string): EndpointInfo {
  const text = typedUrl.trim()
  if (!text) return invalidEndpoint('probe.urlRequired')
  if (!/^https?:\/\//i.test(text)) return invalidEndpoint('probe.urlSchemeMissing')
  if (!URL.canParse(text)) return invalidEndpoint('probe.urlInvalid')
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

/** The settings with which the connection to a language model is tested. */
export interface ProbeTarget {
  endpoint: EndpointInfo
  model: string
  apiKey: string
}

/**
 * Returns a text that identifies the tested settings, to find out later whether the user has changed them
 * since the test. The text contains only a hash of the API key.
 */
export async function endpointSignature({ endpoint, model, apiKey }: ProbeTarget): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(apiKey))
  return [endpoint.root, model, btoa(String.fromCharCode(...new Uint8Array(digest)))].join('|')
}
