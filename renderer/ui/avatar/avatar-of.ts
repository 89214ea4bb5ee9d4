interface StoredAvatar {
  url?: string
  iconUrl?: string
  icon?: string
  color?: string
}

/**
 * The services keep an avatar as one text, the icon's name, then `&color=` and the colour; or in two fields, as it was
 * published.
 */
export function avatarOf({ url, iconUrl, icon, color = '' }: StoredAvatar): { icon: string; color: string } {
  const [name = '', ownColor = color] = (url || iconUrl || icon || '').split('&color=')
  return { icon: name, color: ownColor }
}
