import type { CDPSession } from 'playwright'
import { answerFromScheme } from './protocol'
import { defaultSession } from './session'
import { schemes } from './web-address'

/** Lets the application answer, change and refuse the requests of a page as it may in Electron. */
export async function superviseRequests(
  cdp: CDPSession,
  mayNavigate: (url: string) => boolean,
): Promise<void> {
  const frames = cdp.send('Page.getFrameTree')
  const { webRequest } = defaultSession

  cdp.on('Fetch.requestPaused', async (paused) => {
    const { requestId, request, resourceType, frameId, responseStatusCode, responseHeaders } = paused
    try {
      if (responseStatusCode) {
        const headers = await webRequest.changeResponse(request.url, responseHeaders ?? [])
        await cdp.send('Fetch.continueResponse', {
          requestId,
          responseCode: responseStatusCode,
          responseHeaders: headers,
        })
        return
      }
      const isNavigation = resourceType === 'Document' && frameId === (await frames).frameTree.frame.id
      if (isNavigation && !mayNavigate(request.url)) {
        await cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        return
      }
      const answer = await answerFromScheme(request)
      if (answer) await cdp.send('Fetch.fulfillRequest', { requestId, ...answer })
      else {
        await cdp.send('Fetch.continueRequest', {
          requestId,
          headers: await webRequest.changeRequest(request.url, request.headers),
        })
      }
    } catch (error) {
      // The page may have gone away in between.
      if (!String(error).includes('closed')) console.error(`${request.url}: ${error}`)
    }
  })

  const enabled = cdp.send('Page.enable')
  const paused = cdp.send('Fetch.enable', {
    patterns: [
      { resourceType: 'Document' },
      ...[...schemes].map((scheme) => ({ urlPattern: `https://*.${scheme}.invalid/*` })),
      ...webRequest.urls.flatMap((urlPattern) => [
        { urlPattern, requestStage: 'Request' as const },
        { urlPattern, requestStage: 'Response' as const },
      ]),
    ],
  })
  await Promise.all([frames, enabled, paused])
}
