import { t } from '@/foundation/i18n/i18n'
import { confirm, IconButton, message, type NormalTableHandle, type TableColumnType } from '@/ui'
import { h } from 'vue'

export type KeyTableHandle = Pick<NormalTableHandle<object>, 'fetchTableData' | 'refreshWithDelete'>

/**
 * Creates the last column of a table, with buttons to edit and delete the row. A button is left out if
 * `actions` doesn't contain its function.
 */
export function createActionColumn<Row>(
  actions: Partial<Record<'edit' | 'delete', (row: Row) => unknown>>,
): TableColumnType<Row> {
  const icon = (name: keyof typeof actions, row: Row) =>
    actions[name] &&
    h(IconButton, { name, title: t(name), enableHoverBg: true, onClick: () => actions[name]?.(row) })
  return {
    title: 'operate',
    width: 90,
    align: 'center',
    customRender: ({ record }) => [icon('edit', record), icon('delete', record)],
  }
}

export async function confirmAndDeleteKey(
  remove: () => Promise<void>,
  tableToReload: KeyTableHandle | null,
): Promise<void> {
  if (!(await confirm({ title: t('settingCenter.apiKeyManage.deleteApiKeyConfirm'), onOk: remove }))) return
  void message.success(t('deleteSuccess'))
  await tableToReload?.refreshWithDelete()
}
