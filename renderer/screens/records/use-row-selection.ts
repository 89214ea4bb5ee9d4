import type { NormalTableHandle } from '@/ui'
import { intersection } from 'es-toolkit'
import { reactive, ref, watch, type ShallowRef } from 'vue'

/** The ticked rows of a table, for its `rowSelection`. */
export function useRowSelection<Row extends object>(
  table: Readonly<ShallowRef<NormalTableHandle<Row> | null>>,
  idsIn: (rows: Row[]) => string[],
) {
  const selected = ref<string[]>([])
  const onChange = (keys: (string | number)[]) => void (selected.value = keys.map(String))

  // On another page nobody would see what a button does to them.
  watch(
    () => table.value?.tableData,
    (rows = []) => (selected.value = intersection(selected.value, idsIn(rows))),
  )
  return { selected, rowSelection: reactive({ selectedRowKeys: selected, onChange }) }
}
