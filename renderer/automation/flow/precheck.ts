import { t } from '@/foundation/i18n/i18n'
import { blockEndKeys } from './blocks'
import type { NodeFlags } from './flow-node'

export interface PrecheckProblem {
  /**
   * The id of the action. The index alone isn't enough to find the action, because the user may have moved it
   * since the flow was checked.
   */
  id?: string
  index: number
  label: string
  kind: 'disabled' | 'trigger' | 'draft'
}

const refusals = {
  empty_canvas: 'preflight.emptyCanvas',
  all_disabled: 'preflight.allDisabled',
  trigger_only: 'preflight.triggerOnly',
  draft_unconfirmed: 'preflight.draftUnconfirmed',
} as const

interface PrecheckResult {
  ok: boolean
  reasonCode: keyof typeof refusals | 'pass' | 'malformed_data' | 'data_not_ready'
  message: string
  problemItems?: PrecheckProblem[]
}

type CheckedNode = NodeFlags & { id?: string; key?: string; alias?: string }

const pass = (reasonCode: PrecheckResult['reasonCode']): PrecheckResult => ({
  ok: true,
  reasonCode,
  message: '',
})

const refuse = (reasonCode: keyof typeof refusals, problemItems: PrecheckProblem[] = []): PrecheckResult => ({
  ok: false,
  reasonCode,
  message: t(refusals[reasonCode]),
  ...(problemItems.length > 0 && { problemItems }),
})

/**
 * Checks before a run whether the flow can do anything useful. If the flow can't be checked, the result is
 * `ok`. This is the case if its actions aren't loaded yet, or if a Python module is open instead.
 */
export function runPrecheck<Node extends CheckedNode>(
  nodes: readonly Node[] | undefined,
  isDefinedAsTrigger: (node: Node) => boolean | undefined,
): PrecheckResult {
  if (!nodes) return pass('data_not_ready')
  if (nodes.length > 0 && nodes.every(({ key }) => !key)) return pass('malformed_data')

  const candidates = [...nodes.entries()].filter(([, { key = '' }]) => !blockEndKeys.includes(key))
  const problems = (kind: PrecheckProblem['kind'], applies: (node: Node) => boolean | undefined) =>
    candidates
      .filter(([, node]) => node.key && applies(node))
      .map(([index, { id, alias, key = '' }]): PrecheckProblem => ({ id, index, kind, label: alias || key }))
  const isTrigger = (node: Node) => isDefinedAsTrigger(node) || /^trigger\./i.test(node.key ?? '')
  const disabled = problems('disabled', (node) => node.disabled)
  const triggers = problems('trigger', (node) => !node.disabled && isTrigger(node))
  const drafts = problems('draft', (node) => node.pendingConfirm)

  if (candidates.length === 0) return refuse('empty_canvas')
  if (disabled.length === candidates.length) return refuse('all_disabled', disabled)
  if (disabled.length + triggers.length === candidates.length) {
    return refuse('trigger_only', [...triggers, ...disabled])
  }
  if (drafts.length === 0) return pass('pass')
  return refuse('draft_unconfirmed', [
    ...drafts,
    ...problems('disabled', (node) => node.disabled && !node.pendingConfirm),
  ])
}
