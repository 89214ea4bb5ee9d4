import { currentTime } from '../../base/time'
import type { ConsoleFamily } from '../family'

/** Reports stay in the work folder: the sandbox has nobody to pass them on to. */
export const feedbackRequests: ConsoleFamily = ({ post }, { state: { feedback, uploads }, session }) => {
  post('/api/robot/feedback/submit', (args) => {
    feedback.add({
      workspaceId: session().workspaceId,
      username: args.optional('username'),
      categories: args.jsonText('categories'),
      description: args.text('description'),
      imageIds: args.list('imageIds').map((id) => uploads.get(String(id)).id),
      createTime: currentTime(),
    })
  })
}
