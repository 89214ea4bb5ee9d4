/*
 * Builds the icon names and colours for avatars. Each category joins a type with its numbered icon
 * names and a name that is translated on demand, while the component icons use the same numbering
 * but are wrapped in objects.
 */
import { t } from '@/foundation/i18n/i18n'
import type zhCN from '@/foundation/i18n/locales/zh-CN.json'

type AvatarType = keyof typeof zhCN.avatarType

function iconNames(type: string, count: number): string[] {
  // Numbers start at 1, so `iconNames('comp', 18)` runs from `avatar-comp-1` to `avatar-comp-18`.
  return Array.from({ length: count }, (_, index) => `avatar-${type}-${index + 1}`)
}

function category(type: AvatarType, count: number) {
  let typeName: string | undefined
  return {
    type,
    list: iconNames(type, count),
    /**
     * The translated name of the category. The name is translated only once, so it stays the same when the
     * user changes the language.
     */
    get typeName() {
      // The first read calls `t`, not the import of this module, so the language at that read
      // decides.
      return (typeName ??= t(`avatarType.${type}`))
    },
  }
}

export const avatarCategories = [
  category('internet', 90),
  category('office-supplies', 90),
  category('medical', 87),
  category('business', 90),
  category('navigation-map', 90),
  category('industry-construction', 90),
  category('education', 90),
  category('digital-electronics', 90),
  category('technology', 90),
  category('design-development', 90),
  category('finance', 90),
]

export const defaultRobotAvatar = 'avatar-internet-1'

export const componentAvatarList = iconNames('comp', 18).map((icon) => ({ icon }))
export const defaultComponentAvatar = 'avatar-comp-1'

export const avatarColors = [
  '#726FFF',
  '#1677FF',
  '#13C2C2',
  '#2FCB64',
  '#A0D911',
  '#FADB14',
  '#FA8C16',
  '#FA541C',
  '#EB2F96',
]
export const defaultAvatarColor = '#726FFF'
