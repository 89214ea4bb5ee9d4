import { t } from '../i18n/i18n'
import { confirm } from './global-modal'

/**
 * Offers to reload the page. Shown when a script of the page no longer exists, for instance after an update.
 */
export function refreshModal(): void {
  void confirm({
    title: t('refreshModal.title'),
    content: t('refreshModal.content'),
    onOk: () => location.reload(),
  })
}
