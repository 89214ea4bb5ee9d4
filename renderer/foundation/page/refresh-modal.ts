import { t } from '../i18n/i18n'
import { confirm } from './global-modal'

/**
 * Opens a dialog that offers to reload the page. Called if code of the page can't be loaded, for instance
 * because an update has replaced the files.
 */
export function refreshModal(): void {
  void confirm({
    title: t('refreshModal.title'),
    content: t('refreshModal.content'),
    onOk: () => location.reload(),
  })
}
