import { defineModal } from '@/ui'

export interface PublishProps {
  componentId: string
  /** Called when a new version was published. `name` is the name of the component in this version. */
  onRefresh: (name: string) => void
}

export const componentPublishDrawer = defineModal<PublishProps>(() => import('./PublishModal.vue'))

export const componentDetailDrawer = defineModal<{ componentId: string }>(() => import('./PublishDetail.vue'))
