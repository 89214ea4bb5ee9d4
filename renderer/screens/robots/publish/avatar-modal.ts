import { defineModal } from '@/ui'

/** Without an icon, it is the name's first letter on the colour. */
export interface RobotAvatar {
  icon: string
  color: string
}

export interface AvatarModalProps {
  robotName: string
  avatar: RobotAvatar
  /** What a switch to icons begins with. */
  firstIcon: string
  onChange: (avatar: RobotAvatar) => void
}

/** Tells of each choice at once; answers true when the user keeps the last one. */
export const avatarModal = defineModal<AvatarModalProps, boolean>(() => import('./AvatarModal.vue'))
