import { contains } from '../../base/contains'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { pageOf } from '../../http/paging'
import { submitApplication } from '../../state/market-applications'
import type { ConsoleFamily } from '../family'
import { marketAccess } from './access'

/**
 * Answers requests about the user's applications to publish or obtain an app. In the real console, auditors
 * decide on them. In the sandbox, they remain pending.
 */
export const applicationRequests: ConsoleFamily = ({ post }, engine) => {
  const { wholeState: state, session } = engine
  const { marketApplications } = state
  const { appOf, mayUse } = marketAccess(engine)
  const own = () => marketApplications.where((row) => row.accountId === session().accountId && !row.isHidden)

  function applicationOf(args: Arguments) {
    const found = own().find(({ id }) => id === args.text('id'))
    if (!found) throw new Failure(t('该申请不存在', 'There is no such application'))
    return found
  }

  post('/api/robot/application/use-permission-check', (args) => (mayUse(appOf(args)) ? 1 : 0))
  post('/api/robot/application/submit-use-application', (args) => {
    const { id: appId, robotId } = appOf(args)
    const { accountId } = session()
    submitApplication(state, { accountId, appId, robotId, applicationType: 'use', status: 'pending' })
    return true
  })

  post('/api/robot/application/my-application-page-list', (args) => {
    const found = own()
      .filter(({ robotName }) => contains(robotName, args.optional('robotName')))
      .filter(
        ({ applicationType, status }) =>
          args.admits('applicationType', applicationType) && args.admits('status', status),
      )
    return pageOf(found.reverse(), args)
  })
  post('/api/robot/application/my-application-cancel', (args) => {
    const { id, status } = applicationOf(args)
    if (status !== 'pending') throw new Failure(t('该申请已结束', 'This application is closed already'))
    marketApplications.change(id, { status: 'canceled' })
    return true
  })
  post('/api/robot/application/my-application-delete', (args) => {
    const { id, status } = applicationOf(args)
    if (status === 'approved') marketApplications.change(id, { isHidden: true })
    else marketApplications.remove(id)
    return true
  })
}
