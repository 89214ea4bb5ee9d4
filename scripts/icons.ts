import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import pictures from '@iconify-json/icon-park/icons.json' with { type: 'json' }
import icons from '@iconify-json/tabler/icons.json' with { type: 'json' }
import { avatarPictures } from './avatar-pictures.ts'
import { iconNames } from './icon-names.ts'
import { root } from './paths.ts'

/**
 * This script creates the SVG files with all icons and avatars from the icon sets. The created files are
 * committed. Run the script after each change of `icon-names.ts` or `avatar-pictures.ts`.
 */

type IconSet = Record<string, { body: string; width?: number }>

function getIcon(set: IconSet, name: string) {
  const icon = set[name]
  if (!icon) throw new Error(`The icon set has no ${name}`)
  return icon
}

/**
 * Creates an SVG file with symbols that pages can display. The file itself is invisible. It is hidden by its
 * size, because the gradients of the symbols wouldn't work with `display: none`.
 */
function sprite(symbols: string[]): string {
  const hidden = 'style="position:absolute;width:0;height:0;overflow:hidden" aria-hidden="true"'
  return `<svg xmlns="http://www.w3.org/2000/svg" ${hidden}>\n${symbols.join('\n')}\n</svg>\n`
}

/** Creates the symbol of an icon. The page that displays the icon determines its colour and line width. */
function lineIcon(id: string, name: string): string {
  const { body } = getIcon(icons.icons, name)
  if (!body.includes('stroke=')) {
    return `<symbol id="${id}" viewBox="0 0 24 24" stroke="none">${body}</symbol>`
  }
  const lines = body.replaceAll(/ (fill="none"|stroke="currentColor"|stroke-[a-z]+="[^"]*")/g, '')
  return `<symbol id="${id}" viewBox="0 0 24 24">${lines}</symbol>`
}

/**
 * The colours of an avatar's lines, areas and details. All of them can be seen clearly on white and on almost
 * black backgrounds.
 */
const avatarColors = [
  ['#635fe8', '#bdbbff', '#ffb3c7'],
  ['#2b7de9', '#a9cdff', '#ffd27a'],
  ['#0f9d9d', '#9fe5df', '#ffc29b'],
  ['#26a653', '#a8e6b9', '#ffdb75'],
  ['#e0861b', '#ffd79c', '#a5c4ff'],
  ['#dd4583', '#ffbcd5', '#b9b6ff'],
  ['#e0562f', '#ffc4b1', '#92dbd4'],
] as const

/** Prevents avatars from inheriting the line styles that pages set for icons. */
const ownLineStyle = 'fill="none" stroke="none" stroke-linecap="butt" stroke-linejoin="miter"'

/**
 * Creates the symbol of an avatar. All pictures of the icon set use the same four colours. Three of them are
 * replaced by one of the combinations above.
 */
function avatar(id: string, name: string, index: number): string {
  const [line, area, accent] = avatarColors[index % avatarColors.length] ?? avatarColors[0]
  const { body, width = pictures.width } = getIcon(pictures.icons, name)
  const drawing = body.replaceAll('#000', line).replaceAll('#2F88FF', area).replaceAll('#43CCF8', accent)
  return `<symbol id="${id}" viewBox="0 0 ${width} ${pictures.height}" ${ownLineStyle}>${drawing}</symbol>`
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
