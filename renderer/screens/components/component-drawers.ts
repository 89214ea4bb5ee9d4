import { defineModal } from '@/ui'

export interface PublishProps {
  componentId: string
  /** Called when a new version was published. `name` is the name of the component in this version. */
  onRefresh: (name: string) => void
}

export const componentPublishModal = defineModal<PublishProps>(() => import('./PublishModal.vue'))

export const publishDetail = defineModal<{ componentId: string }>(() => import('./PublishDetail.vue'))
