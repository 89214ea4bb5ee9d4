interface StoredAvatar {
  url?: string
  iconUrl?: string
  icon?: string
  color?: string
}

/**
 * Returns the icon and the colour of a stored avatar. The console stores both in one string, as
 * `ICON&color=COLOUR`, or in two fields.
 */
export function parseStoredAvatar({ url, iconUrl, icon, color = '' }: StoredAvatar): {
  icon: string
  color: string
} {
  const [name = '', ownColor = color] = (url || iconUrl || icon || '').split('&color=')
  return { icon: name, color: ownColor }
}
