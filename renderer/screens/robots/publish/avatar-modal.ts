import { defineModal } from '@/ui'

/**
 * The avatar of a robot. If the icon is empty, the avatar is the first letter of the robot's name on a
 * coloured background.
 */
export interface RobotAvatar {
  icon: string
  color: string
}

export interface AvatarModalProps {
  robotName: string
  avatar: RobotAvatar
  /** The icon that the avatar gets when the user switches from the first letter of the name to an icon. */
  firstIcon: string
  onChange: (avatar: RobotAvatar) => void
}

/**
 * Lets the user choose the avatar of a robot. `onChange` is called after each choice. Resolves to true if the
 * user confirms the last choice, otherwise to undefined.
 */
export const avatarModal = defineModal<AvatarModalProps, boolean>(() => import('./AvatarModal.vue'))
