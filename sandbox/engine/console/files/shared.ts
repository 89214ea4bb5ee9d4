/*
 * Lists the shared variables and shared files for the console, without changing either.
 */
import { omit, orderBy } from 'es-toolkit'
import { matchesSearchText } from '../../base/matches-search-text'
import { selectPage } from '../../http/select-page'
import type { ConsoleRequestGroup } from '../console-request-group'

export const sharedRequests: ConsoleRequestGroup = (
  { get, post },
  { state: { sharedVariables, sharedFiles } },
) => {
  // Only the names inside a variable are sent. Their values stay on the server.
  get('/api/robot/robot-shared-var/get-shared-var', () =>
    sharedVariables.all().map(({ id, name, values }) => ({
      id,
      sharedVarName: name,
      subVarList: Object.keys(values).map((varName) => ({ varName })),
    })),
  )
  post('/api/robot/robot-shared-file/page', (args) => {
    const files = sharedFiles
      .where(({ fileName }) => matchesSearchText(fileName, args.optionalText('fileName')))
      .map(({ id, ...file }) => ({ ...omit(file, ['content']), fileId: id }))
    // Any other sort field means `updateTime`, and any order that doesn't start with "asc" means
    // newest first. Sorting comes before `selectPage`, so that pages follow one order.
    const key = args.optionalText('sortBy') === 'createTime' ? 'createTime' : 'updateTime'
    return selectPage(
      orderBy(files, [key], [args.optionalText('sortType').startsWith('asc') ? 'asc' : 'desc']),
      args,
    )
  })
}
