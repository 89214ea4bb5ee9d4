async function dataOf<T>(response: Response): Promise<T> {
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const { code, data, message } = await response.json()
  if (code !== '000000') throw new Error(`${code}: ${message}`)
  return data
}

/**
 * Returns functions that send requests to the sandbox engine in the same way as the client's pages. If the
 * engine reports an error, the functions throw it with its code and message.
 */
export function clientOf(enginePort: number) {
  const headers = { 'Content-Type': 'application/json' }
  const url = (path: string, query?: Record<string, string>) =>
    `http://localhost:${enginePort}${path}${query ? `?${new URLSearchParams(query)}` : ''}`
  const postJson = (path: string, body: object) =>
    fetch(url(path), { method: 'POST', headers, body: JSON.stringify(body) })
  return {
    url,
    /**
     * Sends a request that only exists for tests, such as `/test/reset`. Resolves to the HTTP response
     * without checking it for errors.
     */
    steer: postJson,
    get: async <T>(path: string, query?: Record<string, string>) => dataOf<T>(await fetch(url(path, query))),
    post: async <T>(path: string, body: object) => dataOf<T>(await postJson(path, body)),
    /**
     * Sends a POST request with all values in the URL. The body is empty, although the content type is JSON.
     * Many requests of the client's pages look like this.
     */
    postQuery: async <T>(path: string, query: Record<string, string>) =>
      dataOf<T>(await fetch(url(path, query), { method: 'POST', headers })),
  }
}
