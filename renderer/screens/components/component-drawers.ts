import { defineModal } from '@/ui'

export interface PublishProps {
  componentId: string
  /**
   * Called after a new version of the reusable component was published. `name` is the name of the component,
   * which the user can change while publishing.
   */
  onRefresh: (name: string) => void
}

export const componentPublishDrawer = defineModal<PublishProps>(() => import('./PublishModal.vue'))

export const componentDetailDrawer = defineModal<{ componentId: string }>(() => import('./PublishDetail.vue'))
