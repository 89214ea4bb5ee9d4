import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import pictures from '@iconify-json/icon-park/icons.json' with { type: 'json' }
import icons from '@iconify-json/tabler/icons.json' with { type: 'json' }
import { avatarPictures } from './avatar-pictures.ts'
import { iconNames } from './icon-names.ts'
import { root } from './layout.ts'

/**
 * Builds the icon sprites from the sets they are taken from. Their results are committed: run this after a
 * change of the tables.
 */

type IconSet = Record<string, { body: string; width?: number }>

function iconOf(set: IconSet, name: string) {
  const icon = set[name]
  if (!icon) throw new Error(`The icon set has no ${name}`)
  return icon
}

/** Without size rather than not displayed, since gradients of a picture that isn't displayed don't work. */
function sprite(symbols: string[]): string {
  const hidden = 'style="position:absolute;width:0;height:0;overflow:hidden" aria-hidden="true"'
  return `<svg xmlns="http://www.w3.org/2000/svg" ${hidden}>\n${symbols.join('\n')}\n</svg>\n`
}

/** Lines take their colours and width from where the icon is drawn. */
function lineIcon(id: string, name: string): string {
  const { body } = iconOf(icons.icons, name)
  if (!body.includes('stroke=')) {
    return `<symbol id="${id}" viewBox="0 0 24 24" stroke="none">${body}</symbol>`
  }
  const lines = body.replaceAll(/ (fill="none"|stroke="currentColor"|stroke-[a-z]+="[^"]*")/g, '')
  return `<symbol id="${id}" viewBox="0 0 24 24">${lines}</symbol>`
}

/** Line, area and accent. Each reads well on white and on near black. */
const paints = [
  ['#635fe8', '#bdbbff', '#ffb3c7'],
  ['#2b7de9', '#a9cdff', '#ffd27a'],
  ['#0f9d9d', '#9fe5df', '#ffc29b'],
  ['#26a653', '#a8e6b9', '#ffdb75'],
  ['#e0861b', '#ffd79c', '#a5c4ff'],
  ['#dd4583', '#ffbcd5', '#b9b6ff'],
  ['#e0562f', '#ffc4b1', '#92dbd4'],
] as const

/** Keeps what the page sets for line icons off the pictures. */
const untouched = 'fill="none" stroke="none" stroke-linecap="butt" stroke-linejoin="miter"'

/** The set draws every picture in the same four colours, so that painting them anew keeps them one family. */
function avatar(id: string, name: string, index: number): string {
  const [line, area, accent] = paints[index % paints.length] ?? paints[0]
  const { body, width = pictures.width } = iconOf(pictures.icons, name)
  const drawing = body.replaceAll('#000', line).replaceAll('#2F88FF', area).replaceAll('#43CCF8', accent)
  return `<symbol id="${id}" viewBox="0 0 ${width} ${pictures.height}" ${untouched}>${drawing}</symbol>`
}

const iconFolder = join(root, 'renderer/ui/icons')
const lineIcons = Object.entries(iconNames).map(([id, name]) => lineIcon(id, name))
writeFileSync(join(iconFolder, 'icons.svg'), sprite(lineIcons))

const avatarFolder = join(iconFolder, 'avatars')
mkdirSync(avatarFolder, { recursive: true })
for (const [category, names] of Object.entries(avatarPictures)) {
  const symbols = names
    .trim()
    .split(/\s+/)
    .map((name, index) => avatar(`avatar-${category}-${index + 1}`, name, index))
  writeFileSync(join(avatarFolder, `${category}.svg`), sprite(symbols))
}
