import { publishRobotLocal } from '@/api/console/robots'
import { useAppConfigStore } from '@/app/app-config'
import { t } from '@/foundation/i18n/i18n'
import { defineModal, message } from '@/ui'

/**
 * Called after a version has been published. `name` is the current name of the robot, because the user can
 * rename the robot while publishing it. Undefined in offline mode.
 */
type OnPublished = (name?: string) => void

const publishModal = defineModal<{ robotId: string; onOk?: OnPublished }>(() => import('./PublishModal.vue'))

async function publishLocally(robotId: string, onPublished?: OnPublished): Promise<void> {
  try {
    const path = (await publishRobotLocal({ robotId }))?.path ?? ''
    void message.success(t('publish.localPublishSuccess', { path }))
    onPublished?.()
  } catch {
    void message.error(t('publish.localPublishFailed'))
  }
}

/**
 * Publishes the saved draft of a robot as a new version. The user describes the version in a drawer. In
 * offline mode, there is no drawer, and the version is published to a file.
 */
export function publishRobot(robotId: string, onPublished?: OnPublished): Promise<void> {
  return useAppConfigStore().appInfo.offline
    ? publishLocally(robotId, onPublished)
    : publishModal.open({ robotId, onOk: onPublished })
}
