import { h } from 'vue'
import '@/foundation/page/key-guard'
import { getUrlParam } from '@/foundation/transport/env'
import { http_default } from '@/foundation/transport/http'
import { mountPage } from '@/ui/frame/mount-page'
import BatchPage from './BatchPage.vue'

const asked = {
  robotId: getUrlParam('robotId'),
  elementId: getUrlParam('isEdit') === 'true' ? getUrlParam('elementId') : undefined,
  noEmit: getUrlParam('noEmit'),
}

// The main window has signed in already.
http_default.resolveReadyPromise()
await mountPage(() => h(BatchPage, asked))
