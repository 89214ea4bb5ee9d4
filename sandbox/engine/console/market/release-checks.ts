import { versionOf } from '../../state/robot-versions'
import type { ConsoleFamily } from '../family'

export const releaseCheckRequests: ConsoleFamily = ({ post }, { state }) => {
  // No market has the version's robot, so none asks for an audit.
  post('/api/robot/application/pre-submit-after-publish-check', (args) => {
    versionOf(state, args.text('robotId'), args.wholeNumber('version'))
    return null
  })
}
