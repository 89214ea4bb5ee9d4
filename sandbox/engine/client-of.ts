async function dataOf<T>(response: Response): Promise<T> {
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const { code, data, message } = await response.json()
  if (code !== '000000') throw new Error(`${code}: ${message}`)
  return data
}

/** Requests as the pages send them; a failing envelope rejects with its code and message. */
export function clientOf(port: number) {
  const headers = { 'Content-Type': 'application/json' }
  const url = (path: string, query?: Record<string, string>) =>
    `http://localhost:${port}${path}${query ? `?${new URLSearchParams(query)}` : ''}`
  const postJson = (path: string, body: object) =>
    fetch(url(path), { method: 'POST', headers, body: JSON.stringify(body) })
  return {
    url,
    /** Reaches the test controls, which answer without an envelope. */
    steer: postJson,
    get: async <T>(path: string, query?: Record<string, string>) => dataOf<T>(await fetch(url(path, query))),
    post: async <T>(path: string, body: object) => dataOf<T>(await postJson(path, body)),
    /** Many requests carry everything in the query, and no body under the JSON type. */
    postQuery: async <T>(path: string, query: Record<string, string>) =>
      dataOf<T>(await fetch(url(path, query), { method: 'POST', headers })),
  }
}
