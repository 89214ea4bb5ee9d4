/*
 * Stores the user's feedback in the engine's state, together with the current workspace and time,
 * and then tells the user that it stays on this machine.
 */
import { t } from '../../base/language'
import { currentTime } from '../../base/time'
import { showMessageToUser } from '../../http/show-message-to-user'
import type { ConsoleRequestGroup } from '../console-request-group'

const KEPT_HERE = t(
  '沙箱仅把反馈保存在本机，不会转交给任何人',
  'The sandbox only keeps this report on your machine: nobody else gets it',
)

export const feedbackRequests: ConsoleRequestGroup = ({ post }, engine) => {
  const { feedback, uploads } = engine.state
  post('/api/robot/feedback/submit', (args, request) => {
    // The image ids are looked up among the uploads before the row is added, so the row refers to
    // images that the engine has received.
    feedback.add({
      workspaceId: engine.session().workspaceId,
      username: args.optionalText('username'),
      categories: args.jsonText('categories'),
      description: args.text('description'),
      imageIds: args.textList('imageIds').map((id) => uploads.get(id).id),
      createTime: currentTime(),
    })
    showMessageToUser(engine, request, KEPT_HERE)
  })
}
