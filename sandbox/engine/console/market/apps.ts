/*
 * Lets members browse the robots shared in a team market and get copies of them. Each request
 * about an app goes through the functions of `createMarketAccess`, which check the membership and
 * role. An app row holds the counters and the audit, while its name comes from the source robot
 * and its texts and icon from the offered version. Getting an app creates a copy for the designer,
 * and creates or updates one for the executor, in the user's workspace.
 */
import { matchesSearchText } from '../../base/matches-search-text'
import { Failure } from '../../base/failure'
import { translateForUser, t } from '../../base/language'
import { assertNameNotTaken } from '../../base/names'
import type { Row } from '../../base/table'
import { createInvalidRequestError } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import {
  addCopyOfApp,
  getOfferedVersions,
  getRunnableCopies,
  getIconUrl,
  getOfferedVersion,
  findNewerVersion,
} from '../../state/market-apps'
import { getPersonName } from '../../state/markets'
import { getEditableRobots } from '../../state/robots'
import type { MarketApp } from '../../state/rows/market'
import { copyVersionToRobot } from '../../state/copy-version-to-robot'
import type { ConsoleRequestGroup } from '../console-request-group'
import { getDownloadPath } from '../files/download-path'
import { createMarketAccess, canManageApp } from './access'
import { getVersionOfApp } from './get-version-of-app'

/**
 * The names hold both languages at this point, because the language is known only when a request
 * arrives.
 */
const categories = [
  { id: 'office', name: t('办公效率', 'Office') },
  { id: 'finance', name: t('财务', 'Finance') },
  { id: 'logistics', name: t('物流', 'Logistics') },
  { id: 'other', name: t('其他', 'Other') },
]

/**
 * These codes let the client tell two failures of the obtain request apart: the name is already
 * used in the designer, or the executor already has the version.
 */
const NAME_TAKEN = '600000'
const VERSION_HELD = '600001'

export const marketAppRequests: ConsoleRequestGroup = ({ get, post }, engine) => {
  // `state` covers all workspaces, because a shared robot may come from another one.
  // `workspaceState` answers what the user's own workspace already contains.
  const { wholeState: state, state: workspaceState, session } = engine
  const { marketApps } = state
  const { getMember, getApp, getManagedApp, canObtainApp } = createMarketAccess(engine)

  // An app has no name of its own, so renaming the source robot also changes what the market shows
  // and finds.
  const nameOf = ({ robotId }: MarketApp) => state.robots.get(robotId).name
  // Gives 1 if at least one runnable copy has a newer version available. Without such copies,
  // `some` is false and the status is 0.
  const updateStatusOf = (appId: string) =>
    getRunnableCopies(workspaceState, appId).some((copy) => findNewerVersion(state, copy)) ? 1 : 0

  function describeApp(app: Row<MarketApp>) {
    const { id: appId, marketId, category, checkNum, downloadNum } = app
    const iconUrl = getIconUrl(getOfferedVersion(state, app).description)
    return { appId, marketId, appName: nameOf(app), iconUrl, category, checkNum, downloadNum }
  }

  get('/api/robot/classification/list', (_, request) =>
    categories.map(({ id, name }) => ({ id, name: translateForUser(request, name) })),
  )

  post('/api/robot/market-resource/get-all-app-list', (args) => {
    const member = getMember(args)
    const found = marketApps
      .where(
        (app) =>
          app.marketId === member.marketId && matchesSearchText(nameOf(app), args.optionalText('appName')),
      )
      .filter(
        ({ publisherId, category }) =>
          args.matchesFilter('creatorId', publisherId) && args.matchesFilter('category', category),
      )
      .reverse()
    // Only the two counters are accepted as sort keys; otherwise the reversed table order remains.
    // Sorting is stable, so apps with equal counts keep that order too: counts of 3, 5 and 3
    // become 5, 3, 3 with the two threes in their former sequence.
    const count = args.optionalText('sortKey')
    if (count === 'downloadNum' || count === 'checkNum') found.sort((a, b) => b[count] - a[count])
    const { records, total } = selectPage(found, args)
    // Only the rows of the selected page are described, which avoids looking up versions and
    // copies for all others. `obtainStatus` counts any robot in the workspace that came from the
    // app, whereas `updateStatus` looks only at runnable copies, so an app can be obtained and
    // still have no update.
    return {
      total,
      records: records.map((app) => ({
        ...describeApp(app),
        appIntro: getOfferedVersion(state, app).description.introduction,
        securityLevel: app.audit?.securityLevel,
        obtainStatus: workspaceState.robots.find(({ origin }) => origin?.appId === app.id) ? 1 : 0,
        updateStatus: updateStatusOf(app.id),
        allowOperate: canManageApp(member, app),
      })),
    }
  })
  post('/api/robot/market-resource/app-update-check', (args) =>
    args
      .text('appIdListStr')
      .split(',')
      .map((appId) => ({ appId, updateStatus: updateStatusOf(appId) })),
  )

  get('/api/robot/market-resource/app-detail', (args) => {
    const { id, checkNum } = getApp(args)
    // Opening the details counts as a view. The answer is built from the changed row, so a count
    // of 4 is already shown as 5.
    const app = marketApps.change(id, { checkNum: checkNum + 1 })
    // `online` below marks the version that is offered now, and the other entries are its
    // alternatives in the history.
    const offered = getOfferedVersion(state, app)
    const { introduction, useDescription, fileName, fileId, videoId } = offered.description
    return {
      ...describeApp(app),
      creatorName: getPersonName(state, app.publisherId),
      introduction,
      useDescription,
      fileName,
      filePath: getDownloadPath(fileId),
      videoPath: getDownloadPath(videoId),
      versionInfoList: getOfferedVersions(state, app).map(({ version, createTime, description }) => ({
        versionNum: version,
        createTime,
        updateLog: description.updateLog,
        online: version === offered.version ? 1 : 0,
      })),
    }
  })
  // Returns the same versions as the details, but without raising the view counter.
  post('/api/robot/market-resource/update/version-list', (args) =>
    getOfferedVersions(state, getApp(args)).map(({ version, createTime, description }) => ({
      version,
      createTime,
      updateLog: description.updateLog,
    })),
  )
  get('/api/robot/market-resource/delete-app', (args) => {
    marketApps.remove(getManagedApp(args).id)
    return true
  })

  post('/api/robot/market-resource/obtain', (args) => {
    const app = getApp(args)
    const version = getVersionOfApp(state, app, args.wholeNumber('version'))
    const directions = args.list('obtainDirection')
    // A request may name both lists. It then leads to two independent robots, one for the designer
    // and one for the executor.
    const [toDesigner, toExecutor] = [directions.includes('design'), directions.includes('execute')]
    const name = args.text('appName')
    // Only the first runnable copy is considered. It is undefined if there is none, and then the
    // comparison of versions below finds no match.
    const [executorCopy] = getRunnableCopies(workspaceState, app.id)

    // Check all conditions before copying the robot. After an error, the client repeats the whole request. If
    // a copy had been made before the error, the user would get it twice.
    if (!toDesigner && !toExecutor) {
      throw createInvalidRequestError('The argument "obtainDirection" names no list.')
    }
    if (!canObtainApp(app)) {
      throw new Failure(t('请先申请使用该应用', 'Please apply to use this application first'))
    }
    // The level "red" blocks only the designer, where the robot could be edited. The executor can
    // still get it if `canObtainApp` permits.
    if (toDesigner && app.audit?.securityLevel === 'red') {
      throw new Failure(t('机密应用不能获取至设计器', 'A secret application cannot go into the designer'))
    }
    if (toExecutor && executorCopy?.enabledVersion === version.version) {
      throw new Failure(t('执行器中已有该版本', 'The executor has this version'), { code: VERSION_HELD })
    }
    // The name matters only among the robots in the designer. For the executor it isn't checked,
    // and an existing copy there is updated without using it.
    if (toDesigner) assertNameNotTaken(name, getEditableRobots(workspaceState), undefined, NAME_TAKEN)

    const copy = { workspaceId: session().workspaceId, name, sourceName: '企业市场' } as const
    if (toDesigner) addCopyOfApp(state, app, version, { ...copy, lists: ['design'] })
    // An existing executor copy receives the version in place, so the executor doesn't collect one
    // robot per version. For example, if both lists are requested with version 2 and the executor
    // copy has version 1, the designer gets a new robot and the executor copy is updated.
    if (toExecutor && executorCopy) copyVersionToRobot(state, executorCopy.id, version)
    else if (toExecutor) addCopyOfApp(state, app, version, { ...copy, lists: ['execute'] })
    // One request counts as one download even if it fills both lists, so 7 becomes 8. Failed
    // requests never get here.
    marketApps.change(app.id, { downloadNum: app.downloadNum + 1 })
    return true
  })
}
