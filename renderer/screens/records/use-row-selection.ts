import { reactive, ref } from 'vue'

/** The ticked rows of a table, for its `rowSelection`. */
export function useRowSelection() {
  const selected = ref<string[]>([])
  const onChange = (keys: (string | number)[]) => void (selected.value = keys.map(String))
  return { selected, rowSelection: reactive({ selectedRowKeys: selected, onChange }) }
}
