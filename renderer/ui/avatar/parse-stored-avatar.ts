interface StoredAvatar {
  url?: string
  iconUrl?: string
  icon?: string
  color?: string
}

/**
 * Returns the icon and the colour of an avatar. The remote server stores both in one text, as
 * `ICON&color=COLOUR`, or in two fields.
 */
export function parseStoredAvatar({ url, iconUrl, icon, color = '' }: StoredAvatar): {
  icon: string
  color: string
} {
  const [name = '', ownColor = color] = (url || iconUrl || icon || '').split('&color=')
  return { icon: name, color: ownColor }
}
