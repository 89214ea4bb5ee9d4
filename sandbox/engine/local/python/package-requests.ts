/*
 * Lets a page look up the installed version of a Python package and install one with pip. Both
 * endpoints work on the package folder of the robot that belongs to the given project. The install
 * request hands back its reply while pip is still running; the output follows as stream messages,
 * ending with INSTALL_DONE or a text that starts with INSTALL_FAILED.
 */
import { join } from 'node:path'
import { INSTALL_DONE, INSTALL_FAILED } from '../../../../common/python-packages'
import { translateForUser, t } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import { EventStream } from '../../http/event-stream'
import type { LocalRequestGroup } from '../local-request-group'
import { findInstalledVersion } from './package-folder'
import { runInstallCommand, createInstallCommand } from './pip'

export const packageRequests: LocalRequestGroup = ({ post, bare }, { state }) => {
  const folderOf = (args: Arguments) =>
    join(state.packageFolder, state.robots.get(args.text('project_id')).id)

  post('/scheduler/package/version', (args) => ({
    version: findInstalledVersion(folderOf(args), args.text('package')) ?? '',
  }))

  bare('POST', '/scheduler/pip/install', (args, reply) => {
    const folder = folderOf(args)
    // Invalid input throws here, before the stream is opened, so it never becomes a stream
    // message.
    const command = createInstallCommand(
      args.text('package'),
      args.optionalText('version'),
      args.optionalText('mirror'),
    )
    // One signal does two jobs: it kills pip and makes `send` drop whatever output still arrives.
    const pageLeft = new AbortController()
    const stream = new EventStream(reply, () => pageLeft.abort())
    const send = (stdout: string) => pageLeft.signal.aborted || stream.send('message', { stdout })
    const failure = translateForUser(
      reply.request,
      t('pip 未能安装此包', 'pip could not install the package'),
    )

    void runInstallCommand(folder, command, (line) => send(`${line}\n`), pageLeft.signal)
      .then((isDone) => send(isDone ? INSTALL_DONE : `${INSTALL_FAILED}: ${failure}`))
      .catch((error) => send(`${INSTALL_FAILED}: ${failure} (${error})`))
      .finally(() => stream.end())
    return reply
  })
}
