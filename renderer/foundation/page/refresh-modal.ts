import { t } from '../i18n/i18n'
import { confirm } from './global-modal'

/** For a page whose scripts are gone, as after an update. */
export function refreshModal(): void {
  void confirm({
    title: t('refreshModal.title'),
    content: t('refreshModal.content'),
    onOk: () => location.reload(),
  })
}
