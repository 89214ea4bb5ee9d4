import type { TextKey } from '@/foundation/i18n/i18n'
import { rethrowUnlessReported } from '@/foundation/page/failures'
import { h } from 'vue'
import RIcon from '../icons/RIcon.vue'
import type { OperMenuOption } from './row-operations'

/**
 * Creates an operation for the rows of a table, such as "Delete". If the operation fails and the user has
 * already seen the error, the error is ignored. Other errors are thrown again.
 */
export function operation<Row extends object>(
  key: string,
  text: TextKey,
  icon: string,
  action: (row: Row) => unknown,
): OperMenuOption<Row> {
  const act = async (row: Row) => action(row)
  return {
    key,
    text,
    icon: h(RIcon, { name: icon, size: '16' }),
    clickFn: (row) => void act(row).catch(rethrowUnlessReported),
  }
}
