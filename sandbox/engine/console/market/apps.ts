import { contains } from '../../base/contains'
import { Failure } from '../../base/failure'
import { inLanguageOf, t } from '../../base/language'
import { refuseTakenName } from '../../base/names'
import type { Row } from '../../base/table'
import { malformed } from '../../http/arguments'
import { pageOf } from '../../http/paging'
import {
  addCopyOfApp,
  appVersionsOf,
  executorCopiesOf,
  iconUrlOf,
  offeredVersionOf,
  updateOf,
} from '../../state/market-apps'
import { personName } from '../../state/markets'
import { designedRobots } from '../../state/robots'
import type { MarketApp } from '../../state/rows/market'
import { takeOverVersion } from '../../state/take-over-version'
import type { ConsoleFamily } from '../family'
import { downloadPath } from '../files/download-path'
import { marketAccess, mayOperate } from './access'
import { askedVersionOf } from './asked-version'

const categories = [
  { id: 'office', name: t('办公效率', 'Office') },
  { id: 'finance', name: t('财务', 'Finance') },
  { id: 'logistics', name: t('物流', 'Logistics') },
  { id: 'other', name: t('其他', 'Other') },
]

const NAME_TAKEN = '600000'
const VERSION_HELD = '600001'

export const marketAppRequests: ConsoleFamily = ({ get, post }, engine) => {
  const { wholeState: state, state: workspaceState, session } = engine
  const { marketApps } = state
  const { memberOf, appOf, operatedAppOf, mayUse } = marketAccess(engine)

  const nameOf = ({ robotId }: MarketApp) => state.robots.get(robotId).name
  const updateStatusOf = (appId: string) =>
    executorCopiesOf(workspaceState, appId).some((copy) => updateOf(state, copy)) ? 1 : 0

  function describeApp(app: Row<MarketApp>) {
    const { id: appId, marketId, category, checkNum, downloadNum } = app
    const iconUrl = iconUrlOf(offeredVersionOf(state, app).description)
    return { appId, marketId, appName: nameOf(app), iconUrl, category, checkNum, downloadNum }
  }

  get('/api/robot/classification/list', (_, request) =>
    categories.map(({ id, name }) => ({ id, name: inLanguageOf(request, name) })),
  )

  post('/api/robot/market-resource/get-all-app-list', (args) => {
    const member = memberOf(args)
    const found = marketApps
      .where((app) => app.marketId === member.marketId && contains(nameOf(app), args.optional('appName')))
      .filter(
        ({ publisherId, category }) =>
          args.admits('creatorId', publisherId) && args.admits('category', category),
      )
      .reverse()
    const count = args.optional('sortKey')
    if (count === 'downloadNum' || count === 'checkNum') found.sort((a, b) => b[count] - a[count])
    const { records, total } = pageOf(found, args)
    return {
      total,
      records: records.map((app) => ({
        ...describeApp(app),
        appIntro: offeredVersionOf(state, app).description.introduction,
        securityLevel: app.audit?.securityLevel,
        obtainStatus: workspaceState.robots.find(({ origin }) => origin?.appId === app.id) ? 1 : 0,
        updateStatus: updateStatusOf(app.id),
        allowOperate: mayOperate(member, app),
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
    const { id, checkNum } = appOf(args)
    const app = marketApps.change(id, { checkNum: checkNum + 1 })
    const offered = offeredVersionOf(state, app)
    const { introduction, useDescription, fileName, fileId, videoId } = offered.description
    return {
      ...describeApp(app),
      creatorName: personName(state, app.publisherId),
      introduction,
      useDescription,
      fileName,
      filePath: downloadPath(fileId),
      videoPath: downloadPath(videoId),
      versionInfoList: appVersionsOf(state, app).map(({ version, createTime, description }) => ({
        versionNum: version,
        createTime,
        updateLog: description.updateLog,
        online: version === offered.version ? 1 : 0,
      })),
    }
  })
  post('/api/robot/market-resource/update/version-list', (args) =>
    appVersionsOf(state, appOf(args)).map(({ version, createTime, description }) => ({
      version,
      createTime,
      updateLog: description.updateLog,
    })),
  )
  get('/api/robot/market-resource/delete-app', (args) => {
    marketApps.remove(operatedAppOf(args).id)
    return true
  })

  post('/api/robot/market-resource/obtain', (args) => {
    const app = appOf(args)
    const version = askedVersionOf(state, app, args.wholeNumber('version'))
    const directions = args.list('obtainDirection')
    const [toDesigner, toExecutor] = [directions.includes('design'), directions.includes('execute')]
    const name = args.text('appName')
    const [executorCopy] = executorCopiesOf(workspaceState, app.id)

    // Check all conditions before anything is copied. After an error, the page repeats the whole request, and
    // the designer might get a second copy of the app.
    if (!toDesigner && !toExecutor) throw malformed('The argument "obtainDirection" names no list.')
    if (!mayUse(app)) throw new Failure(t('请先申请使用该应用', 'Please apply to use this application first'))
    if (toDesigner && app.audit?.securityLevel === 'red') {
      throw new Failure(t('机密应用不能获取至设计器', 'A secret application cannot go into the designer'))
    }
    if (toExecutor && executorCopy?.enabledVersion === version.version) {
      throw new Failure(t('执行器中已有该版本', 'The executor has this version'), { code: VERSION_HELD })
    }
    if (toDesigner) refuseTakenName(name, designedRobots(workspaceState), undefined, NAME_TAKEN)

    const copy = { workspaceId: session().workspaceId, name, sourceName: '企业市场' } as const
    if (toDesigner) addCopyOfApp(state, app, version, { ...copy, lists: ['design'] })
    if (toExecutor && executorCopy) takeOverVersion(state, executorCopy.id, version)
    else if (toExecutor) addCopyOfApp(state, app, version, { ...copy, lists: ['execute'] })
    marketApps.change(app.id, { downloadNum: app.downloadNum + 1 })
    return true
  })
}
