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
  const onChange = (keys: (string | number)[]) => void (selected.value = keys.map(String))

  // Deselect rows that are no longer visible. Otherwise, the user could delete rows on another page of the
  // table without seeing them.
  watch(
    () => table.value?.tableData,
    (rows = []) => (selected.value = intersection(selected.value, getRowIds(rows))),
  )
  return { selected, rowSelection: reactive({ selectedRowKeys: selected, onChange }) }
}
