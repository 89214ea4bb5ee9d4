import {
  preReleaseCheck,
  preSubmitAfterPublishCheck,
  submitAfterPublish,
  type AuditDemand,
} from '@/api/console/market'
import { t } from '@/foundation/i18n/i18n'
import { confirm, message } from '@/ui'

type Version = { robotId: string; version: number }
type ReleaseWay = { way: 'direct' | 'cancelled' } | { way: 'audit'; demand: AuditDemand }

const checks = {
  publish: { ask: preSubmitAfterPublishCheck, question: 'market.releaseAuditPromptPublish' },
  share: { ask: preReleaseCheck, question: 'market.releaseAuditPromptShare' },
} as const

/**
 * Checks whether a version of a robot can be shared in the team markets directly, or has to be approved
 * first. In the second case, asks the user whether to apply for the approval.
 */
export async function applicationReleaseCheck(
  { robotId, version }: Version,
  source: keyof typeof checks,
): Promise<ReleaseWay> {
  const { ask, question } = checks[source]
  const demand = await ask({ robotId, version })
  if (!demand) return { way: 'direct' }
  const isWanted = await confirm({ title: t('prompt'), content: t(question) })
  return isWanted ? { way: 'audit', demand } : { way: 'cancelled' }
}

/**
 * Checks whether a newly published version has to be approved before the team markets offer it. In this case,
 * asks the user whether to apply for the approval. Otherwise, informs the user if `isSynced` is true, which
 * means that the markets have already received the version.
 */
export async function applyForApprovalIfRequired(
  { robotId, version, name }: Version & { name: string },
  isSynced: boolean,
): Promise<void> {
  const release = await applicationReleaseCheck({ robotId, version }, 'publish')
  if (release.way === 'audit') {
    const demanded = typeof release.demand === 'object' ? release.demand : {}
    const outcome = await submitAfterPublish({ robotId, robotVersion: version, name, ...demanded })
    void message.success(outcome || t('publish.autoCheckSuccess'))
  } else if (release.way === 'direct' && isSynced && version > 1) {
    void message.success(t('publish.syncMarketSuccess'))
  }
}
