import { join } from 'node:path'
import { currentTime } from '../../base/time'
import { writeFileAtomically } from '../../base/write-file'
import type { Arguments } from '../../http/arguments'
import { notifyMembersAboutApp, getAppsOfRobot } from '../../state/market-apps'
import { replaceRobotDraft } from '../../state/robot-snapshot'
import {
  isDraftPublished,
  getNextVersionNumber,
  publishDraft,
  assertNextVersion,
  getRobotVersion,
  getRobotVersions,
} from '../../state/robot-versions'
import { getEditableRobots } from '../../state/robots'
import type { ConsoleRequestGroup } from '../console-request-group'
import { renameRobot } from './robot-names'

export const robotVersionRequests: ConsoleRequestGroup = (
  { get, post },
  { state, wholeState, workFolder },
) => {
  const { robots, uploads } = state
  const robotOf = (args: Arguments) => robots.get(args.text('robotId'))
  const requestedVersion = (args: Arguments) =>
    getRobotVersion(state, args.text('robotId'), args.wholeNumber('version'))

  post('/api/robot/robot-version/latest-info', (args) => {
    const { id, name } = robotOf(args)
    return {
      ...getRobotVersions(state, id)[0]?.description,
      name,
      version: getNextVersionNumber(state, id),
      updateLog: null,
    }
  })
  post('/api/robot/robot-version/same-name', (args) =>
    getEditableRobots(state).some(
      ({ id, name }) => name === args.text('name') && id !== args.text('robotId'),
    ),
  )
  post('/api/robot/robot-version/publish', (args) => {
    const { id, enabledVersion } = robotOf(args)
    assertNextVersion(state, id, args.wholeNumber('version'))
    const files = args.texts('fileId', 'fileName', 'videoId', 'videoName')
    for (const uploadId of [files.fileId, files.videoId]) if (uploadId) uploads.get(uploadId)
    renameRobot(state, id, args.text('name'))
    const texts = args.texts('icon', 'color', 'introduction', 'useDescription', 'updateLog')
    const isEnabled = args.isTrue('enableLastVersion') || !enabledVersion
    publishDraft(state, id, { ...texts, ...files }, isEnabled)
    const followingApps = isEnabled ? getAppsOfRobot(wholeState, id).filter(({ audit }) => !audit) : []
    for (const app of followingApps) notifyMembersAboutApp(wholeState, app)
    return followingApps.length ? 'market' : undefined
  })
  // Write the robot to a file, and also publish it as a new version. Otherwise, the user couldn't run it
  // outside of the editor, where only published versions can be run.
  post('/api/robot/robot-design/publish-local', (args) => {
    const { id, name } = robotOf(args)
    const { version, snapshot } = publishDraft(state, id)
    const path = join(workFolder, 'published', `${id}-v${version}.json`)
    writeFileAtomically(path, JSON.stringify({ name, version, ...snapshot }))
    return { path }
  })

  get('/api/robot/robot-version/list4Design', (args) => {
    const { id: robotId, enabledVersion, updateTime } = robotOf(args)
    const draft = { robotId, versionNum: 0, online: 'disable', updateTime }
    const published = getRobotVersions(state, robotId).map(({ version, createTime, description }) => ({
      robotId,
      versionNum: version,
      online: version === enabledVersion ? 'enable' : 'disable',
      updateTime: createTime,
      updateLog: description.updateLog,
    }))
    return isDraftPublished(state, robotId) ? published : [draft, ...published]
  })
  post('/api/robot/robot-version/recover-version', (args) => {
    const { robotId, snapshot } = requestedVersion(args)
    replaceRobotDraft(state, robotId, snapshot)
    robots.change(robotId, { updateTime: currentTime() })
  })
  post('/api/robot/robot-version/enable-version', (args) => {
    const { robotId, version } = requestedVersion(args)
    robots.change(robotId, { enabledVersion: version, updateTime: currentTime() })
  })
}
