import { defineModal } from '@/ui'

export interface PublishProps {
  componentId: string
  /** Told of the new version, with the name that the component bears from now on. */
  onRefresh: (name: string) => void
}

export const componentPublishModal = defineModal<PublishProps>(() => import('./PublishModal.vue'))

export const publishDetail = defineModal<{ componentId: string }>(() => import('./PublishDetail.vue'))
