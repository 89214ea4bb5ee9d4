import { t } from '@/foundation/i18n/i18n'
import { parseDesign } from './design'
import { toPreviewForm } from './design-forms'

/**
 * Returns a description of each value in the result of a dialog, so that the user can insert these values as
 * variables into later actions.
 */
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
