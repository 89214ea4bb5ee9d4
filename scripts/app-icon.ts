import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright'
import { findChromium } from '../sandbox/host/find-chromium.mjs'
import { root } from './paths.ts'

/**
 * This script creates the icon files of the application from `build/icon.svg`. The created files are
 * committed, so the script only has to be run after a change of the drawing.
 */

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
const drawing = readFileSync(join(root, 'build/icon.svg'), 'utf8')

async function drawPng(size: number): Promise<Buffer> {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${drawing}`)
  return page.screenshot({ omitBackground: true })
}

/**
 * Creates an icon file for Windows (ICO). It contains a list of the pictures, followed by the pictures
 * themselves in the PNG format.
 */
function createIco(pictures: { size: number; data: Buffer }[]): Buffer {
  const headerSize = 6
  const entrySize = 16
  const directory = Buffer.alloc(headerSize + entrySize * pictures.length)
  directory.writeUInt16LE(1, 2)
  directory.writeUInt16LE(pictures.length, 4)
  let offset = directory.length
  pictures.forEach(({ size, data }, index) => {
    const entry = headerSize + entrySize * index
    // The file format stores a size of 256 pixels as 0.
    directory.writeUInt8(size % 256, entry)
    directory.writeUInt8(size % 256, entry + 1)
    directory.writeUInt16LE(1, entry + 4)
    directory.writeUInt16LE(32, entry + 6)
    directory.writeUInt32LE(data.length, entry + 8)
    directory.writeUInt32LE(offset, entry + 12)
    offset += data.length
  })
  return Buffer.concat([directory, ...pictures.map(({ data }) => data)])
}

writeFileSync(join(root, 'build/icon.png'), await drawPng(1024))
writeFileSync(join(root, 'main/assets/icon.png'), await drawPng(256))
writeFileSync(join(root, 'renderer/public/icons/icon.png'), await drawPng(128))

const pictures = []
for (const size of [16, 24, 32, 48, 64, 128, 256]) pictures.push({ size, data: await drawPng(size) })
writeFileSync(join(root, 'main/assets/icon.ico'), createIco(pictures))

await browser.close()
