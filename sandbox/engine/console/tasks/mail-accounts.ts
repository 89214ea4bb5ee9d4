import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { selectPage } from '../../http/select-page'
import type { ConsoleRequestGroup } from '../console-request-group'

export const mailAccountRequests: ConsoleRequestGroup = ({ get, post }, { state, session }) => {
  const { mailAccounts, vault } = state

  get('/api/robot/taskMail/page/list', (args) => {
    const { records, total } = selectPage(mailAccounts.all(), args)
    return {
      records: records.map(({ workspaceId, sealedCode, ...account }) => ({
        ...account,
        resourceId: account.id,
        authorizationCode: vault.decrypt(sealedCode),
      })),
      total,
      current: Number(args.optionalText('pageNo')) || 1,
    }
  })
  post('/api/robot/taskMail/save', (args) => {
    mailAccounts.put({
      id: args.newId('resourceId'),
      workspaceId: session().workspaceId,
      emailService: args.text('emailService'),
      emailProtocol: args.text('emailProtocol'),
      emailServiceAddress: args.optionalText('emailServiceAddress'),
      port: args.optionalText('port'),
      enableSSL: args.isTrue('enableSSL'),
      emailAccount: args.text('emailAccount'),
      sealedCode: vault.encrypt(args.text('authorizationCode')),
    })
  })
  post('/api/robot/taskMail/delete', (args) => mailAccounts.remove(args.text('resourceId')))
  post('/api/robot/taskMail/connect', () => {
    throw new Failure(t('连接邮箱需要正式引擎', 'Connecting to a mailbox takes the real engine'))
  })
}
