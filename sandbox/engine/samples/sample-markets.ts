/*
 * Fills the state with sample staff accounts and three markets: one audited, one unaudited with
 * many robots, and one that gets no robots but an invitation. Each converter becomes a robot with
 * a small flow, is published from its draft, and only then goes to a market as an app, because the
 * app entry needs the robot id that publishing returns. The sessions made for the staff supply
 * members, publishers and owners, so these accounts have to be added before the markets.
 */
import { newId } from '../base/new-id'
import { notifyMembersAboutApp, addAppToMarket } from '../state/market-apps'
import { submitApplication } from '../state/market-applications'
import { createMarket, addMarketMember, sendInvitation } from '../state/markets'
import { publishDraft } from '../state/robot-versions'
import { addRobot } from '../state/robots'
import type { MarketRole, SecurityLevel } from '../state/rows/market'
import type { Session } from '../state/rows/session'
import type { State } from '../state/state'
import { addPersonalWorkspace } from '../state/workspaces'
import { node, print, variable } from './flow-builder'

/**
 * Describes a sample robot that converts an amount from one unit to another, by multiplying it with a factor.
 */
type Converter = [from: string, to: string, factor: number]

const staff = '王芳 张伟 刘洋 陈静 杨帆 赵磊 黄敏 周杰 吴桐 徐丽 孙浩 马超 朱琳 胡军 郭佳 何平'.split(' ')

const converters: Record<string, Converter[]> = {
  logistics: [
    ['英寸', '厘米', 2.54],
    ['英尺', '米', 0.3048],
    ['英里', '公里', 1.609344],
    ['海里', '公里', 1.852],
    ['磅', '千克', 0.45359237],
    ['盎司', '克', 28.3495],
    ['加仑', '升', 3.78541],
    ['立方英尺', '立方米', 0.0283168],
  ],
  other: [
    ['市斤', '千克', 0.5],
    ['公顷', '亩', 15],
    ['马力', '千瓦', 0.7355],
    ['千卡', '千焦', 4.184],
  ],
  office: [
    ['人天', '工时', 8],
    ['人月', '人天', 21.75],
    ['令', '张', 500],
    ['打', '件', 12],
    ['小时', '分钟', 60],
  ],
}

/**
 * Adds an account that only serves as a member of the sample markets. It has no password, so nobody can sign
 * in with it.
 */
function addStaff(state: State, name: string, index: number): Session {
  // Counting from 01 keeps the login names and phone numbers distinct: the first name gets staff01
  // and a phone number that ends in 01. Two digits are enough for 99 names; a hundredth would make
  // its phone number one digit longer than the others.
  const number = String(index + 1).padStart(2, '0')
  const login = { loginName: `staff${number}`, phone: `137000000${number}` }
  const { id } = state.accounts.add({ ...login, name, passwordHash: '', mustResetPassword: false })
  return { accountId: id, workspaceId: addPersonalWorkspace(state, id).id }
}

/**
 * The factor is written into the flow itself, so the robot asks for nothing but the amount: with
 * the factor 2.54, an input of 10 gives 25.4. The robot is stored in the publisher's own
 * workspace, not in the market, and callers spread the returned fields into the app that they add.
 */
function publishConverter(state: State, publisher: Session, [from, to, factor]: Converter, icon: string) {
  const flow = [
    node('Dialog.input_box', { input_title: `请输入${from}`, answer: '数量' }),
    node('Data.calculate', { left: variable('数量'), operator: '*', right: factor, number: '结果' }),
    print(`${from} `, variable('数量'), ` = ${to} `, variable('结果')),
  ]
  const robotId = newId()
  addRobot(
    state,
    { id: robotId, workspaceId: publisher.workspaceId, name: `${from}换算${to}` },
    JSON.stringify(flow),
  )
  publishDraft(state, robotId, {
    icon,
    introduction: `输入${from}，按系数 ${factor} 换算为${to}。`,
    useDescription: '<p>运行后在对话框中输入数量，结果见<strong>运行日志</strong>。</p>',
    updateLog: '首次发版',
  })
  return { robotId, publisherId: publisher.accountId, isEditable: true }
}

function addOfficeMarket(state: State, demo: Session, people: Session[]): void {
  const marketId = createMarket(state, {
    name: '办公效率市场',
    description: '同事们分享的日常小工具。',
    creatorId: demo.accountId,
    auditsReleases: false,
  })
  const roles: MarketRole[] = ['author', 'admin', 'author', 'author']
  // Roles go by position: the colleague comes first and is an author, the first staff account is
  // the admin, and the next two are authors. Positions beyond the list of roles become acquirers.
  people.forEach(({ accountId }, index) =>
    addMarketMember(state, marketId, accountId, roles[index] ?? 'acquirer'),
  )
  const publishers = people.slice(0, roles.length)
  // The categories are flattened before counting, so the index runs on from one category to the
  // next and the 17 converters get the icons 1 to 17 without repeats.
  Object.entries(converters)
    .flatMap(([category, ofCategory]) => ofCategory.map((converter) => ({ category, converter })))
    .forEach(({ category, converter }, index) => {
      // The four publishers take turns: index 5 gives 5 % 4 = 1, which is the admin. Without any
      // people, the remainder would be NaN and the lookup undefined, so the demo account would
      // publish.
      const publisher = publishers[index % publishers.length] ?? demo
      const robot = publishConverter(state, publisher, converter, `avatar-office-supplies-${index + 1}`)
      addAppToMarket(state, { ...robot, marketId, category })
    })
}

/**
 * Adds a team market in which an auditor has to approve each robot. The colleague can publish robots there,
 * the demo account can only get copies of them.
 */
function addAuditedMarket(state: State, demo: Session, colleague: Session, ownerId: string): void {
  const marketId = createMarket(state, {
    name: '财务共享中心',
    description: '上架前须经审核；内部和机密应用须申请后使用。',
    creatorId: ownerId,
    auditsReleases: true,
  })
  addMarketMember(state, marketId, colleague.accountId, 'author')
  addMarketMember(state, marketId, demo.accountId, 'acquirer')

  // Lists one robot of the colleague together with its approved release application. The returned
  // application to use the app belongs to the demo account and has no status yet, so the caller
  // decides how it ends, or drops it.
  function listAudited(converter: Converter, securityLevel: SecurityLevel, icon: string) {
    const robot = publishConverter(state, colleague, converter, icon)
    const app = addAppToMarket(state, {
      ...robot,
      marketId,
      category: 'finance',
      audit: { version: 1, securityLevel },
    })
    const release = { accountId: colleague.accountId, robotId: app.robotId, securityLevel }
    submitApplication(state, { ...release, applicationType: 'release', status: 'approved' })
    notifyMembersAboutApp(state, app)
    return { accountId: demo.accountId, robotId: app.robotId, appId: app.id, applicationType: 'use' } as const
  }

  listAudited(['万元', '元', 10_000], 'green', 'avatar-finance-1')
  const internal = listAudited(['净价', '含税价', 1.13], 'yellow', 'avatar-finance-2')
  const secret = listAudited(['月薪', '年薪', 13], 'red', 'avatar-finance-3')
  // The demo account gets one rejected and one approved application, for the yellow and the red
  // app. The green app is listed without an application to use it.
  submitApplication(state, { ...internal, status: 'rejected', auditOpinion: '请先说明使用场景。' })
  submitApplication(state, { ...secret, status: 'approved' })
}

export function addSampleMarkets(state: State, demo: Session, colleague: Session): void {
  const people = staff.map((name, index) => addStaff(state, name, index))
  // The first staff account owns both the audited market and the sales market. The colleague would
  // take its place only if the list of staff were empty.
  const { accountId } = people[0] ?? colleague
  addAuditedMarket(state, demo, colleague, accountId)
  addOfficeMarket(state, demo, [colleague, ...people])
  const sales = { name: '销售工具市场', description: '', creatorId: accountId, auditsReleases: false }
  // The market is created while the arguments are evaluated, so its id exists before the
  // invitation is sent. The demo account is invited as an author here, not added as a member.
  sendInvitation(state, { marketId: createMarket(state, sales), accountId }, demo.accountId, 'author')
}
