/*
 * Returns the details, version history and run statistics of a robot. The three detail requests
 * share `detailOf`, and two of them add `historyOf`, with field names adapted to each view. Most
 * data comes from the user's workspace, but the creator is searched in the whole state, since a
 * market robot's original belongs to another workspace. Statistics are counted anew from the run
 * records on each request.
 */
import type { FastifyRequest } from 'fastify'
import { translateForUser, t } from '../../base/language'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import { getRobotVersions } from '../../state/robot-versions'
import { LOCAL_SOURCE, type Robot } from '../../state/rows/robot'
import { NO_DESCRIPTION } from '../../state/rows/robot-version'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getDownloadPath } from '../files/download-path'

/**
 * The first figure has no `result` and so counts all runs. A run in progress is in that total but
 * in none of the others, so these can add up to less.
 */
const figures = [
  { field: 'executeTotal', text: t('累计执行次数', 'Runs') },
  { field: 'executeSuccess', text: t('累计成功次数', 'Succeeded'), result: 'robotSuccess', icon: 'success' },
  { field: 'executeFail', text: t('累计失败次数', 'Failed'), result: 'robotFail', icon: 'error' },
  { field: 'executeAbort', text: t('累计中止次数', 'Stopped'), result: 'robotCancel', icon: 'stop' },
]

export const robotDetailRequests: ConsoleRequestGroup = ({ get, post }, { state, wholeState }) => {
  const robotOf = (args: Arguments) => state.robots.get(args.text('robotId'))

  /**
   * Returns the name of the user who created the robot. If the robot is a copy from a market, returns the
   * name of the publisher, or an empty string if the publisher has deleted the original.
   */
  function creatorOf({ id, origin }: Row<Robot>): string {
    // Follows the chain from robot to workspace to account. Each step uses `find` and optional
    // access, so a missing link leads to the empty string instead of an error.
    const source = wholeState.robots.find((robot) => robot.id === (origin?.robotId ?? id))
    const workspace = wholeState.workspaces.find((row) => row.id === source?.workspaceId)
    const account = wholeState.accounts.find((row) => row.id === workspace?.accountId)
    return account ? account.name || account.loginName : ''
  }

  function detailOf(robot: Row<Robot>, request: FastifyRequest) {
    // Before a version is enabled, nothing matches and the texts come from `NO_DESCRIPTION`.
    const enabled = getRobotVersions(state, robot.id).find(({ version }) => version === robot.enabledVersion)
    const { introduction, useDescription, fileId, fileName, videoId } = enabled?.description ?? NO_DESCRIPTION
    // An empty `videoId` stays empty instead of becoming a broken URL. The port is the one on
    // which this request arrived, so the URL leads back to the same server.
    return {
      name: robot.name,
      version: robot.enabledVersion,
      introduction,
      useDescription,
      fileName,
      // The client also accepts this path without the slash at the beginning.
      filePath: getDownloadPath(fileId).slice(1),
      videoPath: videoId && `http://localhost:${request.socket.localPort}${getDownloadPath(videoId)}`,
      creatorName: creatorOf(robot),
      createTime: robot.createTime,
    }
  }

  const historyOf = ({ id, enabledVersion, origin }: Row<Robot>) => ({
    sourceName: origin?.sourceName ?? LOCAL_SOURCE,
    versionInfoList: getRobotVersions(state, id).map(({ version, createTime }) => ({
      versionNum: version,
      createTime,
      online: version === enabledVersion ? 1 : 0,
    })),
  })

  get('/api/robot/robot-design/my-robot-detail', (args, request) => detailOf(robotOf(args), request))
  get('/api/robot/robot-design/market-robot-detail', (args, request) => {
    const robot = robotOf(args)
    return { myRobotDetailVo: detailOf(robot, request), ...historyOf(robot) }
  })
  get('/api/robot/robot-execute/robot-detail', (args, request) => {
    const robot = robotOf(args)
    // Takes out `name` and `version`, because this view expects them as `robotName` and
    // `versionNum`.
    const { name, version, ...detail } = detailOf(robot, request)
    return { ...detail, robotName: name, versionNum: version, ...historyOf(robot) }
  })

  post('/api/robot/robot-record/detail/overview', (args, request) => {
    const { id } = robotOf(args)
    const version = args.optionalText('version')
    // Extends the deadline to the last second of its day. As plain text, "2020-01-01 18:00:00"
    // sorts after "2020-01-01", so runs on the final day would otherwise be missing.
    const end = `${args.text('deadline')} 23:59:59`
    const runs = state.robotRecords.where(
      ({ robotId, robotVersion, startTime }) =>
        robotId === id && (!version || String(robotVersion) === version) && startTime <= end,
    )
    return figures.map(({ field, text, result, icon }) => {
      const num = runs.filter((run) => !result || run.result === result).length
      // Two successes in three runs give 67%. Each share is rounded separately, so three shares of
      // 33% can add up to 99%. Without runs, dividing by 1 gives 0% instead of NaN.
      const percent = result && `${Math.round((100 * num) / (runs.length || 1))}%`
      return { id: field, field, text: translateForUser(request, text), num, percent, icon }
    })
  })
}
