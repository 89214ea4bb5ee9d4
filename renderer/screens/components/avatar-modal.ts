import { defineModal } from '@/ui'

export interface AvatarProps {
  icon: string
  /** A choice holds at once, however the dialog is closed. */
  onChoose: (icon: string) => void
}

export const componentAvatarModal = defineModal<AvatarProps>(() => import('./AvatarModal.vue'))
