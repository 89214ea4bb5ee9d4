import { defineModal } from '@/ui'

export interface AvatarProps {
  icon: string
  /** Called each time the user selects another icon, even if the dialog is cancelled afterwards. */
  onChoose: (icon: string) => void
}

export const componentAvatarModal = defineModal<AvatarProps>(() => import('./AvatarModal.vue'))
