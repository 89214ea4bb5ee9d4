/*
 * Tests the market requests of the console from the outside, through one engine that all the tests
 * share. Robots and markets therefore pile up from test to test, and shareRobotInNewMarket gives
 * each test a market and an app name of its own. What a request may do depends on the current
 * session, so the tests call signInAs whenever another user has to act. Some steps change the
 * state directly where a request would be too slow or wouldn't produce the situation, such as an
 * expired link.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { newId } from '../../base/new-id'
import { colleagueAccount, demoAccount } from '../../samples/demo-account'
import { parameter, print } from '../../samples/flow-builder'
import { addMarketMember } from '../../state/markets'
import type { MarketRole } from '../../state/rows/market'
import { endSession, saveSession } from '../../state/session'
import { startTestEngine } from '../../test-engine'
import { startRun, storeComponent, storeRobot } from '../../test-robots'
import { getAccountByPhone } from '../accounts/find-account'

type Fields = Record<string, string>
type Page = { records: Fields[]; total: number }

const engine = await startTestEngine()
const state = engine.wholeState
const post = <Data>(path: string, body: object = {}) => engine.post<Data>(`/api/robot/${path}`, body)
const get = <Data>(path: string, query?: Fields) => engine.get<Data>(`/api/robot/${path}`, query)
const getRecords = async (path: string, query: object = {}) => (await post<Page>(path, query)).records

const getAccountId = (phone: string) => getAccountByPhone(state, phone).id
/**
 * The demo account owns the new markets and publishes the robots in them. The colleague is the
 * user whose role varies between the tests, and the third account joins each new market as
 * "acquirer".
 */
const [demoAccountId, colleagueId, memberId] = [
  getAccountId(demoAccount.phone),
  getAccountId(colleagueAccount.phone),
  getAccountId('13700000016'),
]

function signInAs(accountId: string): void {
  // The session uses the first workspace of the account. Robots that a test stores and lists that
  // it requests afterwards belong to this user.
  saveSession(state, {
    accountId,
    workspaceId: state.workspaces.find((row) => row.accountId === accountId)!.id,
  })
}
// Tests end with another user signed in, and one ends the session altogether, so each test has to
// start from a known user.
beforeEach(() => signInAs(demoAccountId))

const publish = (robotId: string, name: string, version: number, more: object = {}) =>
  post('robot-version/publish', { robotId, name, version, enableLastVersion: true, ...more })

/** Creates a team market that belongs to the demo account, and shares a robot there. */
async function shareRobotInNewMarket(role?: MarketRole, { editFlag = 1, description = {} } = {}) {
  // The unique name matters because the lists below are filtered by name, and robots of earlier
  // tests are still in the state.
  const appName = `App ${newId()}`
  await post('market-team/add', { marketName: 'Team' })
  // This relies on the list of markets starting with the one just created. The demo account has
  // markets from earlier tests as well.
  const { marketId = '' } = (await post<Fields[]>('market-team/get-list'))[0] ?? {}
  // Without a role, the colleague stays outside the market. Tests use this to check what a user
  // who isn't a member can do.
  if (role) addMarketMember(state, marketId, colleagueId, role)
  addMarketMember(state, marketId, memberId, 'acquirer')
  const robot = await storeRobot(engine, appName, [print('first')])
  await publish(robot.robotId, appName, 1, description)
  await post('market-resource/share', { robotId: robot.robotId, marketIdList: [marketId], editFlag })
  const { appId = '' } = (await getRecords('market-resource/get-all-app-list', { marketId }))[0] ?? {}
  const app = { marketId, appId }
  return {
    app,
    appName,
    robotId: robot.robotId,
    // The defaults request version 1, also after publishSecond. Tests rely on this to go back to
    // the older version.
    obtain: (obtainDirection: string[], more: object = {}) =>
      post('market-resource/obtain', { ...app, appName, version: 1, obtainDirection, ...more }),
    // The result depends on who is signed in at the time of the call, not on who shared the robot.
    inExecutor: () => getRecords('robot-execute/execute-list', { name: appName }),
    async publishSecond(flow = [print('second')]) {
      // Only the publisher can save the robot, so this switches the user and doesn't switch back.
      // A test that continues as the colleague must call signInAs again.
      signInAs(demoAccountId)
      await robot.save(flow)
      return publish(robot.robotId, appName, 2)
    },
  }
}

async function runAndGetOutput(robotId = '') {
  const run = await startRun(engine, robotId, { exec_position: 'EXECUTOR' })
  await run.end()
  return run.printed()
}

describe('roles in a team market', () => {
  // Each row lists the actions that must succeed, in the order in which they run. "makeOwner",
  // "removeOwner", "edit" and "dissolve" are in no row, so they must fail even for an "admin".
  test.each<[MarketRole | undefined, string[]]>([
    [undefined, []],
    ['acquirer', ['browse']],
    ['author', ['browse', 'share']],
    ['admin', ['browse', 'share', 'invite', 'link', 'role', 'deploy', 'remove', 'unpublish']],
  ])("if a user's role in a team market is %s, only these actions succeed: %j", async (role, allowed) => {
    const { app } = await shareRobotInNewMarket(role)
    signInAs(colleagueId)
    const name = `Own ${newId()}`
    // The colleague shares a robot of their own, so the result of "share" depends on their role in
    // the market and not on who owns the robot.
    const { robotId } = await storeRobot(engine, name)
    await publish(robotId, name, 1)
    const invitee = { creatorId: getAccountId('13700000001'), userType: 'author' }
    // The actions run in this order on the same market, and the order matters: "role" and "deploy"
    // need the member that "remove" deletes, and "deploy" also needs the app that "unpublish"
    // takes away.
    const actions = {
      browse: () => post('market-resource/get-all-app-list', app),
      share: () => post('market-resource/share', { robotId, marketIdList: [app.marketId], editFlag: 1 }),
      invite: () => post('market-user/invite', { ...app, userInfoList: [invitee] }),
      link: () => post('market-invite/reset-invite-link', { ...app, expireType: '4H' }),
      role: () => post('market-user/role', { ...app, creatorId: memberId, userType: 'author' }),
      makeOwner: () => post('market-user/role', { ...app, creatorId: memberId, userType: 'owner' }),
      deploy: () => post('market-resource/deploy', { ...app, userIdList: [memberId] }),
      remove: () => post('market-user/delete', { ...app, creatorId: memberId }),
      removeOwner: () => post('market-user/delete', { ...app, creatorId: demoAccountId }),
      unpublish: () => get('market-resource/delete-app', app),
      edit: () => post('market-team/edit', { ...app, marketName: 'Team' }),
      dissolve: () => post('market-team/dissolve', { ...app, marketName: 'Team' }),
    }
    const done: string[] = []
    // An action counts as done only if its request returns a truthy value. A rejected request
    // becomes false here, so the loop goes on to the next action.
    for (const [action, act] of Object.entries(actions)) if (await act().catch(() => false)) done.push(action)
    expect(done).toEqual(allowed)
  })
})

test('only members of a team market can download new versions of a robot from this market', async () => {
  const { app, appName, obtain, inExecutor, publishSecond } = await shareRobotInNewMarket('acquirer', {
    editFlag: 0,
  })
  signInAs(colleagueId)
  await obtain(['design', 'execute'])
  // The colleague has version 1 in both places now, so asking for it again fails. The two error
  // codes differ, which tells the client which of the two copies exists.
  await expect(obtain(['execute'])).rejects.toThrow('600001')
  await expect(obtain(['design'])).rejects.toThrow('600000')
  const inDesigner = () => getRecords('robot-design/design-list', { name: appName, dataSource: 'market' })
  const [copy] = await inDesigner()
  const copying = { robotId: copy!.robotId!, robotName: 'Mine' }
  // The robot was shared with an editFlag of 0, so even a member who has it in the designer can't
  // turn it into an editable robot.
  await expect(get('robot-design/copy-design-robot', copying)).rejects.toThrow('未开放源码')

  expect(await publishSecond()).toBe('market')
  signInAs(colleagueId)
  // One request with two directions counts as one download, and the two refused requests above
  // don't count. The updateStatus is 1 because version 2 is published while the colleague still
  // has version 1.
  expect(await getRecords('market-resource/get-all-app-list', app)).toMatchObject([
    { obtainStatus: 1, updateStatus: 1, downloadNum: 1, allowOperate: false },
  ])
  const { robotId = '' } = (await inExecutor())[0] ?? {}
  expect(await post('robot-execute/execute-update-check', { robotIdListStr: robotId })).toEqual([
    { robotId, appId: app.appId, updateStatus: 1 },
  ])
  await post('robot-execute/update/pull', { robotId })
  expect(await inExecutor()).toMatchObject([{ version: 2, updateStatus: 0, sourceName: '企业市场' }])
  expect(await runAndGetOutput(robotId)).toEqual(['second'])

  // The executor has version 2 at this point, so obtaining version 1 isn't refused as a
  // repetition. It puts the same robot back to version 1, and an update is on offer again.
  await obtain(['execute'])
  expect(await inExecutor()).toMatchObject([{ robotId, version: 1, updateStatus: 1 }])
  await post('market-team/leave', app)
  // The copy stays with the user who has left the market, but new versions don't reach it any
  // more.
  await expect(post('robot-execute/update/pull', { robotId })).rejects.toThrow('400')

  await post('robot-execute/delete-robot', { robotId, taskIds: '' })
  expect(await inExecutor()).toEqual([])
  // Deleting the robot from the executor must leave it in the designer, still closed for editing.
  expect(await inDesigner()).toMatchObject([{ editEnable: 0, version: 1 }])
})

// The publisher then has two robots connected with the app, the original and the copy. Publishing
// has to keep working on the original.
test('a user who obtains a copy of their own shared robot can still publish new versions of the original', async () => {
  const { obtain, publishSecond } = await shareRobotInNewMarket()
  await obtain(['execute'])
  expect(await publishSecond()).toBe('market')
})

test('a robot from a team market still runs if the publisher deletes a reusable component of the robot', async () => {
  const { obtain, inExecutor, publishSecond } = await shareRobotInNewMarket('acquirer')
  signInAs(colleagueId)
  await obtain(['execute'])
  signInAs(demoAccountId)
  const component = await storeComponent(engine, 'Greeting', [print(parameter('who'))])
  const componentId = component.robotId
  // The call below passes no inputs, so the component prints this default value. That is why the
  // expected output is "Ada".
  await component.addParameter('who', { varValue: 'Ada' })
  await component.publish()
  // The second call publishes version 2, which the robot doesn't use. The checks at the end need
  // it to show that users of the robot can read version 1 only.
  await component.publish()
  const call = { key: `Code.Component.${componentId}`, alias: 'Greeting', version: 1, inputList: [] }
  // The fields of the call replace those of a print step, which turns the step into a call of
  // version 1 of the component.
  await publishSecond([{ ...print(), ...call }])

  signInAs(colleagueId)
  const { robotId = '' } = (await inExecutor())[0] ?? {}
  await post('robot-execute/update/pull', { robotId })
  // Removing the row directly leaves the robot with nothing but what was stored for it when its
  // version was published or copied.
  state.robots.remove(componentId)
  expect(await runAndGetOutput(robotId)).toEqual(['Ada'])

  // The editor sends these requests to offer the reusable component as an action.
  expect(await post('component-robot-use/edit', { robotId, componentId })).toMatchObject({ name: 'Greeting' })
  expect(await post('module/processModuleList', { robotId: componentId })).toHaveLength(1)
  const parameters = (robotVersion: number) => post('param/all', { robotId: componentId, robotVersion })
  expect(await parameters(1)).toMatchObject([{ varName: 'who' }])
  await expect(parameters(2)).rejects.toThrow('400')
  // This user belongs to the market but hasn't obtained the robot, and membership alone doesn't
  // open the component.
  signInAs(memberId)
  await expect(parameters(1)).rejects.toThrow('400')
})

test('a robot deployed to a user keeps its version until the publisher sends a new version to the user', async () => {
  const { app, inExecutor, publishSecond } = await shareRobotInNewMarket('acquirer')
  await post('market-resource/deploy', { ...app, userIdList: [colleagueId] })
  // Only the third account is left: the colleague has the deployment, and the demo account is the
  // publisher.
  expect(await post('market-user/undeploy-user', app)).toMatchObject([{ creatorId: memberId }])
  await publishSecond()
  signInAs(colleagueId)
  // Version 2 is published by now, yet updateStatus stays 0. A copy that the colleague had
  // obtained themselves would show 1 here.
  expect(await inExecutor()).toMatchObject([{ version: 1, updateStatus: 0, sourceName: '部署' }])
  signInAs(demoAccountId)
  await post('market-resource/update/push', { ...app, userIdList: [colleagueId], appVersion: 2 })
  signInAs(colleagueId)
  expect(await runAndGetOutput((await inExecutor())[0]?.robotId)).toEqual(['second'])
})

test('only members of a team market can download the attachment of a robot in this market', async () => {
  async function upload(): Promise<string> {
    const body = new FormData()
    body.append('file', new File(['Read me'], 'manual.txt'))
    return (await (await fetch(engine.url('/api/resource/file/upload'), { method: 'POST', body })).json())
      .data
  }
  const statusOf = async (fileId: string) =>
    (await fetch(engine.url('/api/resource/file/download', { fileId }))).status
  // No robot refers to the second file. It shows that a member can download a file because it is
  // attached to a robot in their market, not because they know its id.
  const [fileId, secret] = [await upload(), await upload()]
  await shareRobotInNewMarket(undefined, { description: { fileId } })
  signInAs(memberId)
  expect([await statusOf(fileId), await statusOf(secret)]).toEqual([200, 404])
  signInAs(colleagueId)
  // The colleague isn't in this market and gets the same 404 as for a file without a robot, so the
  // status doesn't reveal that the file exists.
  expect(await statusOf(fileId)).toBe(404)
})

test('the owner of a team market can only leave if another member becomes the new owner', async () => {
  const { app } = await shareRobotInNewMarket('acquirer')
  // The three values stand for no successor, the owner themselves, and an account that isn't in
  // the market.
  for (const newOwner of ['', demoAccount.phone, '13700000001']) {
    await expect(post('market-team/leave', { ...app, newOwner })).rejects.toThrow('400')
  }
  await post('market-team/leave', { ...app, newOwner: colleagueAccount.phone })
  signInAs(colleagueId)
  // The request must repeat the exact name of the market, so a wrong name fails even for the new
  // owner.
  await expect(post('market-team/dissolve', { ...app, marketName: 'Other' })).rejects.toThrow('400')
  await post('market-team/dissolve', { ...app, marketName: 'Team' })
  expect(state.marketApps.has(app.appId)).toBe(false)
})

test('only the invited user can accept an invitation to a team market, and only once', async () => {
  const { app } = await shareRobotInNewMarket()
  await post('market-user/invite', { ...app, userInfoList: [{ creatorId: colleagueId, userType: 'admin' }] })
  signInAs(colleagueId)
  // The list starts with the latest notice, so a page of one record contains the invitation sent
  // just above.
  const { id: notifyId = '' } = (await getRecords('notify/notify-List', { pageSize: 1 }))[0] ?? {}
  signInAs(memberId)
  await expect(get('notify/accept-join-team', { notifyId })).rejects.toThrow('400')
  signInAs(colleagueId)
  await get('notify/accept-join-team', { notifyId })
  expect(await post('market-team/info', app)).toMatchObject({ userType: 'admin' })
  // The colleague leaves before trying again. The second attempt is therefore refused because the
  // invitation has been answered, not because the user is still a member.
  await post('market-team/leave', app)
  await expect(get('notify/accept-join-team', { notifyId })).rejects.toThrow('400')
})

test('an invitation link to a team market is valid until the link expires or is replaced', async () => {
  const { app } = await shareRobotInNewMarket()
  const link = (how: string) =>
    post<Fields>(`market-invite/${how}-invite-link`, { ...app, expireType: '24H' })
  const info = (asked: Fields) => post('market-invite/get-invite-info-by-invite-key', asked)
  const accept = (asked: Fields) => post('market-invite/accept-invite', asked)
  const first = await link('generate')
  expect(await link('generate')).toEqual(first)
  const second = await link('reset')

  // A visitor without a session can look at an invitation, but needs to sign in to accept it,
  // hence the 401 below.
  endSession(state)
  expect(await info(first)).toEqual({ resultCode: '102' })
  expect(await info(second)).toMatchObject({ marketName: 'Team', inviterName: '演示用户' })
  await expect(accept(second)).rejects.toThrow('401')
  signInAs(colleagueId)
  // The elements of the array are evaluated in order, so the first call joins the market and the
  // second finds an existing member.
  expect([await accept(second), await accept(second)]).toMatchObject([
    { resultCode: '000' },
    { resultCode: '001' },
  ])
  // The colleague is a member by now, but an expired link is reported as "102" and not as "001",
  // because the link is checked before the membership.
  state.inviteLinks.change(app.marketId, { expireTime: '2020-01-01 00:00:00' })
  expect(await accept(second)).toEqual({ resultCode: '102' })
})

describe('a team market that checks robots before their release', () => {
  // This market comes from the sample data, as the markets that the other tests create don't check
  // releases.
  const marketId = state.markets.find(({ auditsReleases }) => auditsReleases)!.id
  const listed = () => getRecords('market-resource/get-all-app-list', { marketId })

  test('a robot is not listed in the market while the request to release the robot is pending', async () => {
    signInAs(colleagueId)
    const { robotId } = await storeRobot(engine, 'Audited')
    await publish(robotId, 'Audited', 1)
    const sharing = { robotId, robotVersion: 1, marketIdList: [marketId], editFlag: 1 }
    expect(await post('application/pre-release-check', { robotId, version: 1 })).toBe(true)
    await expect(post('market-resource/share', sharing)).rejects.toThrow('400')
    await post('application/submit-release-application', sharing)
    const row = () => getRecords('robot-design/design-list', { name: 'Audited' })
    expect(await row()).toMatchObject([{ publishStatus: 'published', applicationStatus: 'pending' }])
    // The market still lists just the three robots of the sample data. The pending robot would be
    // the fourth.
    expect(await listed()).toHaveLength(3)

    const [pending] = await getRecords('application/my-application-page-list', { status: 'pending' })
    await post('application/my-application-cancel', { id: pending?.id })
    expect(await row()).toMatchObject([{ applicationStatus: 'canceled' }])
  })

  test('users can run a secret robot from a market, but cannot get an editable copy', async () => {
    // This relies on the order of the sample robots in the list: the secret one first, then the
    // internal one.
    const [secret, internal] = await listed()
    const obtain = (app: Fields | undefined, direction: string) =>
      post('market-resource/obtain', { ...app, version: 1, obtainDirection: [direction] })
    await post('application/submit-use-application', internal)
    // Submitting the application doesn't grant anything by itself. The check still returns 0, and
    // obtaining the robot fails.
    expect(await post('application/use-permission-check', internal)).toBe(0)
    await expect(obtain(internal, 'execute')).rejects.toThrow('400')
    await expect(obtain(secret, 'design')).rejects.toThrow('400')
    await obtain(secret, 'execute')

    const [copy] = await getRecords('robot-execute/execute-list', { name: secret?.appName })
    const run = await startRun(engine, copy!.robotId!, { exec_position: 'EXECUTOR' })
    // The robot asks for a number while it runs, so the run can't end before the test has
    // answered.
    await run.answer({ answer: '100' })
    await run.end()
    expect(run.printed()).toEqual(['月薪 100 = 年薪 1300'])
  })
})
