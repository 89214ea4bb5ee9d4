import type { CDPSession } from 'playwright'
import { answerSchemeRequest } from './protocol'
import { defaultSession } from './session'
import {
  replaceHttpsWithSchemes,
  applicationSchemes,
  replaceApplicationSchemesWithHttps,
} from './web-address'
import type { RequestDetails } from './web-request'

/** Maps Chromium's names of resource types to Electron's. */
const resourceTypes: Record<string, RequestDetails['resourceType']> = {
  Stylesheet: 'stylesheet',
  Script: 'script',
  Image: 'image',
  Font: 'font',
  Media: 'media',
  TextTrack: 'media',
  XHR: 'xhr',
  Fetch: 'xhr',
  EventSource: 'xhr',
  Ping: 'ping',
  CSPViolationReport: 'cspReport',
}

type ChangedResponse = Awaited<ReturnType<typeof defaultSession.webRequest.changeResponse>>

/**
 * Passes an HTML page from a web server on to Chromium. The security policy of the page may contain the
 * application's own URL schemes. Chromium doesn't know them, so they are replaced by https addresses.
 */
async function sendPage(cdp: CDPSession, requestId: string, response: ChangedResponse): Promise<void> {
  const { body, base64Encoded } = await cdp.send('Fetch.getResponseBody', { requestId })
  const page = Buffer.from(body, base64Encoded ? 'base64' : 'utf8').toString()
  await cdp.send('Fetch.fulfillRequest', {
    requestId,
    responseCode: response.responseCode,
    responseHeaders: response.responseHeaders.filter(
      ({ name }) => !/^content-(length|encoding)$/i.test(name),
    ),
    body: Buffer.from(replaceApplicationSchemesWithHttps(page)).toString('base64'),
  })
}

/** Lets the application answer, change and block the requests of a page, as Electron does. */
export async function passRequestsToApplication(
  cdp: CDPSession,
  mayNavigate: (url: string) => boolean,
): Promise<void> {
  const frames = cdp.send('Page.getFrameTree')
  const { webRequest } = defaultSession

  cdp.on('Fetch.requestPaused', async (paused) => {
    const { requestId, request, frameId, responseStatusCode, responseHeaders } = paused
    const refuse = (errorReason: 'Aborted' | 'BlockedByClient') =>
      cdp.send('Fetch.failRequest', { requestId, errorReason })
    try {
      const isDocument = paused.resourceType === 'Document'
      const isNavigation = isDocument && frameId === (await frames).frameTree.frame.id
      const documentType = isNavigation ? 'mainFrame' : 'subFrame'
      const details: RequestDetails = {
        url: replaceHttpsWithSchemes(request.url),
        method: request.method,
        resourceType: isDocument ? documentType : (resourceTypes[paused.resourceType] ?? 'other'),
      }
      if (responseStatusCode) {
        const change = await webRequest.changeResponse(details, responseStatusCode, responseHeaders ?? [])
        if (isDocument && responseStatusCode === 200) await sendPage(cdp, requestId, change)
        else await cdp.send('Fetch.continueResponse', { requestId, ...change })
        return
      }
      if (isNavigation && !mayNavigate(request.url)) return void (await refuse('Aborted'))
      if (await webRequest.isCancelled(details)) return void (await refuse('BlockedByClient'))
      const answer = await answerSchemeRequest(request)
      if (answer) await cdp.send('Fetch.fulfillRequest', { requestId, ...answer })
      else {
        await cdp.send('Fetch.continueRequest', {
          requestId,
          headers: await webRequest.changeRequest(details, request.headers),
        })
      }
    } catch (error) {
      // Ignore the errors that occur if the page was closed or has cancelled the request before the answer
      // was ready.
      if (!/closed|Invalid InterceptionId/.test(String(error))) console.error(`${request.url}: ${error}`)
    }
  })

  const enabled = cdp.send('Page.enable')
  const paused = cdp.send('Fetch.enable', {
    patterns: [
      { resourceType: 'Document' },
      ...[...applicationSchemes].map((scheme) => ({ urlPattern: `https://*.${scheme}.invalid/*` })),
      ...webRequest.requestUrls.map((urlPattern) => ({ urlPattern })),
      ...webRequest.responseUrls.map((urlPattern) => ({ urlPattern, requestStage: 'Response' as const })),
    ],
  })
  await Promise.all([frames, enabled, paused])
}
