/*
 * Gives users their market notices and lets them answer the invitations among them. The handlers
 * start from the notices of the signed-in account, so the id of somebody else's notice finds
 * nothing. One field, operateResult, holds both the reading state and the answer to an invitation,
 * which is why the order of changes to it matters.
 */
import { Failure } from '../../base/failure'
import { translateForUser, t } from '../../base/language'
import type { Row } from '../../base/table'
import type { Arguments } from '../../http/arguments'
import { selectPage } from '../../http/select-page'
import { isUnansweredInvitation, addMarketMember } from '../../state/markets'
import { NoticeState, type Notice } from '../../state/rows/market'
import type { ConsoleRequestGroup } from '../console-request-group'

export const noticeRequests: ConsoleRequestGroup = ({ get, post }, { wholeState: state, session }) => {
  const { notices } = state
  const own = () => notices.where(({ accountId }) => accountId === session().accountId)
  const unread = () => own().filter(({ operateResult }) => operateResult === NoticeState.unread)

  // Callers pass unread notices only. Otherwise "read" would overwrite the answer stored in an
  // invitation that was accepted or refused.
  function markRead(read: Row<Notice>[]): true {
    for (const { id } of read) notices.change(id, { operateResult: NoticeState.read })
    return true
  }

  function answerInvitation(args: Arguments, operateResult: number): true {
    const invitation = own().find(
      (notice) => notice.id === args.text('notifyId') && isUnansweredInvitation(notice),
    )
    // An invitation can be answered once: after that, isUnansweredInvitation no longer matches,
    // and accepting or refusing it again ends here.
    if (!invitation?.offeredRole) throw new Failure(t('该邀请已失效', 'This invitation is no longer valid'))
    const { id, marketId, accountId, offeredRole } = invitation
    // The role is the one stored in the invitation, so the request can't ask for a higher one.
    if (operateResult === NoticeState.joined) addMarketMember(state, marketId, accountId, offeredRole)
    notices.change(id, { operateResult })
    return true
  }

  post('/api/robot/notify/notify-List', (args, request) => {
    // Reversing the list before paging puts the latest notices on the first page. With five
    // notices and a page size of 2, "pages" is 3, and without notices it is 0.
    const { records, total } = selectPage(own().reverse(), args)
    return {
      total,
      pages: Math.ceil(total / args.count('pageSize', 1000)),
      records: records.map(({ id, marketId, text, createTime, operateResult, offeredRole }) => ({
        id,
        marketId,
        createTime,
        operateResult,
        messageInfo: translateForUser(request, text),
        messageType: offeredRole ? 'teamMarketInvite' : 'teamMarketUpdate',
      })),
    }
  })
  get('/api/robot/notify/hasNotify', () => (unread().length ? '1' : '0'))
  get('/api/robot/notify/set-selected-notify-read', (args) =>
    markRead(unread().filter(({ id }) => id === args.text('notifyId'))),
  )
  get('/api/robot/notify/set-all-notify-read', () => markRead(unread()))
  get('/api/robot/notify/accept-join-team', (args) => answerInvitation(args, NoticeState.joined))
  get('/api/robot/notify/reject-join-team', (args) => answerInvitation(args, NoticeState.refused))
}
