import type { NormalTableHandle } from '@/ui'
import { intersection } from 'es-toolkit'
import { reactive, ref, watch, type ShallowRef } from 'vue'

/**
 * Manages which rows of a table the user has selected. The returned `rowSelection` is a property for the
 * table of Ant Design Vue.
 */
export function useRowSelection<Row extends object>(
  table: Readonly<ShallowRef<NormalTableHandle<Row> | null>>,
  getRowIds: (rows: Row[]) => string[],
) {
  const selected = ref<string[]>([])
  const getVisibleIds = () => getRowIds(table.value?.tableData ?? [])
  // Don't convert the keys to strings. The server may send ids as numbers, and the table only shows a row as
  // selected if its id is the same value.
  const onChange = (keys: (string | number)[]) =>
    void (selected.value = getVisibleIds().filter((id) => keys.includes(id)))

  // Deselect rows that are no longer visible. Otherwise, the user could delete rows on another page of the
  // table without seeing them.
  watch(
    () => table.value?.tableData,
    () => (selected.value = intersection(selected.value, getVisibleIds())),
  )
  return { selected, rowSelection: reactive({ selectedRowKeys: selected, onChange }) }
}
