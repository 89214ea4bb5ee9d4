import { t } from '@/foundation/i18n/i18n'
import { parseDesign } from './design'
import { toPreviewForm } from './design-forms'

/**
 * Returns a list of the values that are entered in a dialog of a robot, so that the user can insert them as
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
