import { omit, orderBy } from 'es-toolkit'
import { contains } from '../../base/contains'
import { pageOf } from '../../http/paging'
import type { ConsoleFamily } from '../family'

export const sharedRequests: ConsoleFamily = ({ get, post }, { state: { sharedVariables, sharedFiles } }) => {
  get('/api/robot/robot-shared-var/get-shared-var', () =>
    sharedVariables.all().map(({ id, name, values }) => ({
      id,
      sharedVarName: name,
      subVarList: Object.keys(values).map((varName) => ({ varName })),
    })),
  )
  post('/api/robot/robot-shared-file/page', (args) => {
    const files = sharedFiles
      .where(({ fileName }) => contains(fileName, args.optional('fileName')))
      .map(({ id, ...file }) => ({ ...omit(file, ['content']), fileId: id }))
    const key = args.optional('sortBy') === 'createTime' ? 'createTime' : 'updateTime'
    return pageOf(orderBy(files, [key], [args.optional('sortType').startsWith('asc') ? 'asc' : 'desc']), args)
  })
}
