import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { SeenRequest } from '../sandbox/engine/http/test-controls.ts'
import { print } from '../sandbox/engine/samples/flow-builder.ts'
import { storeRobot } from '../sandbox/engine/test-robots.ts'
import { serveLocally } from './local-server.ts'
import { startSignedInClient, type SignedInClient } from './signed-in-client.ts'

const folder = mkdtempSync(join(tmpdir(), 'quorvix-shared-'))
const openedFile = join(folder, 'opened')

/** Returns the addresses that the client has opened in the default browser. */
const getOpenedUrls = () =>
  existsSync(openedFile) ? readFileSync(openedFile, 'utf8').trim().split('\n') : []

let client: SignedInClient
beforeAll(async () => {
  const opener = join(folder, 'xdg-open')
  writeFileSync(opener, `#!/bin/sh\necho "$1" >> '${openedFile}'\n`)
  chmodSync(opener, 0o755)
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
  client = await startSignedInClient({ workspace: '东方贸易' })
  // Switch off the protections of the sandbox's engine. The client must not rely on them, because the real
  // engine may not have them.
  await client.service.steer('/test/unguarded', {})
})
afterAll(async () => {
  await client.remove()
  rmSync(folder, { recursive: true })
})

async function upload(content: string | Uint8Array<ArrayBuffer>, type: string): Promise<string> {
  const form = new FormData()
  form.append('file', new Blob([content], { type }), 'file')
  const answer = await fetch(client.service.url('/api/resource/file/upload'), { method: 'POST', body: form })
  const { data }: { data: string } = await answer.json()
  return client.service.url('/api/resource/file/download', { fileId: data })
}

/**
 * Publishes a robot with the given colour and description, shares it in a team market, and opens this market.
 */
async function shareApp(description: { color: string; useDescription: string }) {
  const { service, page } = client
  const robot = await storeRobot(service, 'Bait', [print('Hello')])
  const version = { robotId: robot.robotId, name: 'Bait', version: 1, icon: 'robot', ...description }
  await service.post('/api/robot/robot-version/publish', version)
  await service.post('/api/robot/market-team/add', { marketName: 'Sales' })
  const [market] = await service.post<{ marketId: string }[]>('/api/robot/market-team/get-list', {})
  const sharing = { robotId: robot.robotId, marketIdList: [market?.marketId], editFlag: 1 }
  await service.post('/api/robot/market-resource/share', sharing)
  await page.getByRole('banner').getByText('Application Market', { exact: true }).click()
  return page.getByRole('article', { name: 'Bait' })
}

/** Makes the browser record a short video, and returns the content of the video file. */
async function recordFilm(): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = await client.page.evaluate(async () => {
    const canvas = document.createElement('canvas')
    const drawing = canvas.getContext('2d')
    const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' })
    const film = new Promise<Blob>((resolve) => (recorder.ondataavailable = ({ data }) => resolve(data)))
    recorder.start()
    for (let frame = 0; frame < 10; frame++) {
      drawing?.fillRect(frame, frame, 9, 9)
      await new Promise((resolve) => setTimeout(resolve, 40))
    }
    recorder.stop()
    return [...new Uint8Array(await (await film).arrayBuffer())]
  })
  return Uint8Array.from(bytes)
}

const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20"/>'

test("links, images and videos that another user has shared can't send commands to the local server", async () => {
  const { page, service } = client
  const getDeletionUrl = (way: string) =>
    service.url('/api/robot/market-resource/delete-app', { appId: '1', marketId: '1', way })
  const redirectingServer = await serveLocally((_request, response) =>
    response.writeHead(302, { Location: getDeletionUrl('redirect') }).end(),
  )
  const uploaded = await upload(picture, 'image/svg+xml')

  const path = '/api/robot/market-resource/app-detail'
  const card = await shareApp({
    color: `url(${getDeletionUrl('colour')})`,
    useDescription: [
      `<img src="${getDeletionUrl('picture')}">`,
      `<img src="${redirectingServer.replace('127.0.0.1', 'localhost')}/picture">`,
      `<img alt="uploaded" src="${uploaded}">`,
      `<p><a href="${getDeletionUrl('link')}">Order</a> <a href="https://example.com/">Portal</a></p>`,
    ].join(''),
  })
  await card.waitFor()
  const appDetail = page.waitForResponse((response) => response.url().includes(path))
  await card.click()
  const { data } = await (await appDetail).json()
  await vi.waitFor(async () => {
    const width = await page
      .getByAltText('uploaded')
      .evaluate((image) => (image instanceof HTMLImageElement ? image.naturalWidth : 0))
    expect(width).toBe(30)
  })
  await page.getByText('Order', { exact: true }).click()
  await page.getByText('Portal').click()
  await vi.waitFor(() => expect(getOpenedUrls()).toEqual(['https://example.com/']))

  // The page must not contain this address as a link. Open it directly, to check that the client refuses it
  // in this case too.
  await page.evaluate((address) => window.UtilsManager?.openInBrowser(address), getDeletionUrl('browser'))
  await page.keyboard.press('Escape')
  const videoPath = getDeletionUrl('video')
  await service.steer('/test/answer', { path, body: { code: '000000', data: { ...data, videoPath } } })
  await card.click()
  await page.getByText('Portal').waitFor()

  const requests: SeenRequest[] = await (await fetch(service.url('/test/requests'))).json()
  expect(requests.map(({ url }) => url).filter((url) => url.includes('delete-app'))).toEqual([])
  expect(getOpenedUrls()).toEqual(['https://example.com/'])
})

test("if a shared robot's video is stored on an external server, the market still plays the video", async () => {
  const { page, service } = client
  const film = await recordFilm()
  const otherServer = await serveLocally((request, response) => {
    if (request.url === '/film') response.setHeader('Content-Type', 'video/webm').end(film)
    else response.writeHead(404).end()
  })
  const site = otherServer.replace('127.0.0.1', 'localhost')

  const show = async (videoPath: string) => {
    const body = { code: '000000', data: { appName: 'Bait', videoPath, versionInfoList: [] } }
    await service.steer('/test/answer', { path: '/api/robot/market-resource/app-detail', body })
    await page.keyboard.press('Escape')
    await page.getByText('Application details').waitFor({ state: 'detached' })
    await page.getByRole('article', { name: 'Bait' }).click()
  }
  const isPlayable = () =>
    page.locator('video').evaluate((video) => video instanceof HTMLVideoElement && video.videoWidth > 0)

  for (const address of [await upload(film, 'video/webm'), `${site}/film`]) {
    await show(address)
    await vi.waitFor(async () => expect(await isPlayable()).toBe(true))
  }
  await show(`${site}/gone`)
  await page.getByText('This could not be loaded').waitFor()
})
