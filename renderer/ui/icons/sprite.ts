import icons from './icons.svg?raw'

const pictures = import.meta.glob<string>(['./avatars/*.svg', './illustrations/*.svg'], {
  query: '?raw',
  import: 'default',
})

const sprite = new DOMParser().parseFromString(icons, 'image/svg+xml').documentElement
document.body.prepend(sprite)

const loaded = new Map<string, Promise<void>>()

/**
 * Loads the file that contains an avatar or illustration, and adds its pictures to the page. Returns
 * undefined for the name of an ordinary icon, because every page already contains all ordinary icons.
 */
export function loadIconFile(iconName: string): Promise<void> | undefined {
  const category = /^avatar-([a-z-]+)-\d+$/.exec(iconName)?.[1]
  const file = category ? `./avatars/${category}.svg` : `./illustrations/${iconName}.svg`
  const load = pictures[file]
  if (load && !loaded.has(file)) {
    loaded.set(
      file,
      load().then((picture) => sprite.insertAdjacentHTML('beforeend', picture)),
    )
  }
  return loaded.get(file)
}
