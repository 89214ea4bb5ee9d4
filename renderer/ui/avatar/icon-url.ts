/** The services keep an avatar as one text: the icon's name, then `&color=` and the colour. */
export function splitIconUrl(iconUrl?: string | null): { icon: string; color: string } {
  const [icon = '', color = ''] = (iconUrl ?? '').split('&color=')
  return { icon, color }
}
