import { h } from 'vue'
import '@/foundation/page/key-guard'
import { getUrlParam } from '@/foundation/transport/env'
import { http_default } from '@/foundation/transport/http'
import { mountPage } from '@/ui/frame/mount-page'
import BatchPage from './BatchPage.vue'

const pageProps = {
  robotId: getUrlParam('robotId'),
  elementId: getUrlParam('isEdit') === 'true' ? getUrlParam('elementId') : undefined,
  noEmit: getUrlParam('noEmit'),
}

// Allow requests immediately, because the main window opens this window only after the user has signed in.
http_default.resolveReadyPromise()
await mountPage(() => h(BatchPage, pageProps))
