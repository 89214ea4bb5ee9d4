import { join } from 'node:path'
import { INSTALL_DONE, INSTALL_FAILED } from '../../../../common/python-packages'
import { inLanguageOf, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { EventStream } from '../../http/event-stream'
import type { LocalFamily } from '../family'
import { versionIn } from './package-folder'
import { installInto, pipCommand } from './pip'

export const packageRequests: LocalFamily = ({ post, bare }, { state }) => {
  const folderOf = (args: Arguments) =>
    join(state.packageFolder, state.robots.get(args.text('project_id')).id)

  post('/scheduler/package/version', (args) => ({
    version: versionIn(folderOf(args), args.text('package')) ?? '',
  }))

  bare('POST', '/scheduler/pip/install', (args, reply) => {
    const folder = folderOf(args)
    const command = pipCommand(args.text('package'), args.optional('version'), args.optional('mirror'))
    const pageLeft = new AbortController()
    const stream = new EventStream(reply, () => pageLeft.abort())
    const send = (stdout: string) => pageLeft.signal.aborted || stream.send('message', { stdout })
    const failure = inLanguageOf(reply.request, t('pip 未能安装此包', 'pip could not install the package'))

    void installInto(folder, command, (line) => send(`${line}\n`), pageLeft.signal)
      .then((isDone) => send(isDone ? INSTALL_DONE : `${INSTALL_FAILED}: ${failure}`))
      .catch((error) => send(`${INSTALL_FAILED}: ${failure} (${error})`))
      .finally(() => stream.end())
    return reply
  })
}
