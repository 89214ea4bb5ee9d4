import { defineModal } from '@/ui'
import type { RuntimeForm } from './runtime-form'

export const userFormDialogModal = defineModal<{ option: RuntimeForm }>(() => import('./PreviewModal.vue'))
