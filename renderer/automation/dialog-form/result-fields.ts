import { t } from '@/foundation/i18n/i18n'
import { parseDesign } from './design'
import { toPreviewForm } from './design-forms'

/** Returns the fields of a custom dialog's result, so that the user can choose them as variables. */
export function dialogResultFields({ dialogResult }: { dialogResult?: unknown }) {
  return Object.entries(toPreviewForm(parseDesign(dialogResult)).formModel).map(([name, value]) => {
    const resType = Array.isArray(value) ? 'List' : 'Str'
    return {
      key: `DialogResult.${name}`,
      funcDesc: name,
      resType,
      resDesc: t(`dialogResult.${resType}`),
      useSrc: `@{self:self}.${name}`,
    }
  })
}
