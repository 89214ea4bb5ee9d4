import icons from './icons.svg?raw'

const pictures = import.meta.glob<string>(['./avatars/*.svg', './illustrations/*.svg'], {
  query: '?raw',
  import: 'default',
})

const sprite = new DOMParser().parseFromString(icons, 'image/svg+xml').documentElement
document.body.prepend(sprite)

const loaded = new Map<string, Promise<void>>()

/**
 * Loads the file with an avatar category or an illustration, and adds its pictures to the page. Returns
 * undefined for an ordinary icon, which every page already contains.
 */
export function loadIconFile(name: string): Promise<void> | undefined {
  const category = /^avatar-([a-z-]+)-\d+$/.exec(name)?.[1]
  const file = category ? `./avatars/${category}.svg` : `./illustrations/${name}.svg`
  const load = pictures[file]
  if (load && !loaded.has(file)) {
    loaded.set(
      file,
      load().then((picture) => sprite.insertAdjacentHTML('beforeend', picture)),
    )
  }
  return loaded.get(file)
}
