/*
 * Tracks the user's requests for permission to use a robot, from submission to cancellation or
 * deletion. A submitted request is pending, and only then can it be canceled. Once a request is
 * approved, `canObtainApp` finds its row and lets the user get the robot, so these rows are also
 * the record of permissions. Listing, canceling and deleting start from the user's own visible
 * rows.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import { submitApplication } from '../../state/market-applications'
import type { ConsoleRequestGroup } from '../console-request-group'
import { createMarketAccess } from './access'

/**
 * Lets users ask for permission to get a restricted robot from a team market, and lists all of their
 * requests. Requests to publish a robot are created in `releases.ts`. The sandbox has no auditors, so
 * requests that need an approval remain pending.
 */
export const applicationRequests: ConsoleRequestGroup = ({ post }, engine) => {
  const { wholeState: state, session } = engine
  const { marketApplications } = state
  const { getApp, canObtainApp } = createMarketAccess(engine)
  // This is a function so that the session and the table are read anew for each request.
  const own = () => marketApplications.where((row) => row.accountId === session().accountId && !row.isHidden)

  // Searches only the user's own visible rows, so an id of someone else's request gives the same
  // error as an unknown id.
  function applicationOf(args: Arguments) {
    const found = own().find(({ id }) => id === args.text('id'))
    if (!found) throw new Failure(t('该申请不存在', 'There is no such application'))
    return found
  }

  post('/api/robot/application/use-permission-check', (args) => (canObtainApp(getApp(args)) ? 1 : 0))
  post('/api/robot/application/submit-use-application', (args) => {
    const { id: appId, robotId } = getApp(args)
    const { accountId } = session()
    submitApplication(state, { accountId, appId, robotId, applicationType: 'use', status: 'pending' })
    return true
  })

  post('/api/robot/application/my-application-page-list', (args) => {
    const found = own()
      .filter(({ robotName }) => matchesSearchText(robotName, args.optionalText('robotName')))
      .filter(
        ({ applicationType, status }) =>
          args.matchesFilter('applicationType', applicationType) && args.matchesFilter('status', status),
      )
    // `filter` has made a new array, so reversing it in place leaves the table's order alone.
    return selectPage(found.reverse(), args)
  })
  post('/api/robot/application/my-application-cancel', (args) => {
    const { id, status } = applicationOf(args)
    if (status !== 'pending') throw new Failure(t('该申请已结束', 'This application is closed already'))
    marketApplications.change(id, { status: 'canceled' })
    return true
  })
  post('/api/robot/application/my-application-delete', (args) => {
    const { id, status } = applicationOf(args)
    // An approved row is hidden instead of removed, because `canObtainApp` looks for it. Removing
    // it would take back the permission. Rows with another status grant nothing and can go.
    if (status === 'approved') marketApplications.change(id, { isHidden: true })
    else marketApplications.remove(id)
    return true
  })
}
