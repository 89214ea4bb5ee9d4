import { publishRobotLocal } from '@/api/console/robots'
import { useAppConfigStore } from '@/app/app-config'
import { t } from '@/foundation/i18n/i18n'
import { defineModal, message } from '@/ui'

/** Told of the new version. The drawer may have renamed the robot, and then says how. */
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

/** Publishes the draft as it is saved: through the drawer, or in offline use into a file. */
export function publishRobot(robotId: string, onPublished?: OnPublished): Promise<void> {
  return useAppConfigStore().appInfo.offline
    ? publishLocally(robotId, onPublished)
    : publishModal.open({ robotId, onOk: onPublished })
}
