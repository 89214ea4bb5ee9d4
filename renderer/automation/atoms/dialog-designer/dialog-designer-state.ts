import { computed, reactive, ref } from 'vue'
import { createDialogControl, migrateStoredControl } from '@/automation/dialog-form/catalogue'
import {
  maxDialogControls,
  parseDesign,
  unwrapDesign,
  stringifyDesign,
  type DesignedKind,
} from '@/automation/dialog-form/design'

/**
 * Creates the state of the dialog designer, in which the user designs a dialog: an editable copy of the
 * stored design, and the selected control.
 */
export function createDialogDesignerState(storedDesign: string, title: string) {
  const read = parseDesign(storedDesign)
  const design = reactive({ ...read, title, formList: read.formList.map(migrateStoredControl) })
  const originalText = stringifyDesign({ ...design, title: read.title })
  const selectedId = ref(design.formList[0]?.id)
  const selectedIndex = computed(() => design.formList.findIndex(({ id }) => id === selectedId.value))
  const isFull = computed(() => design.formList.length >= maxDialogControls)

  /**
   * Adds a new control at the given index. Without an index, adds the control after the selected one, or at
   * the end if none is selected.
   */
  function add(kind: DesignedKind, index = selectedIndex.value + 1 || design.formList.length): void {
    if (isFull.value) return
    const control = createDialogControl(kind, design.formList)
    design.formList.splice(index, 0, control)
    selectedId.value = control.id
  }

  function remove(index: number): void {
    const wasSelected = index === selectedIndex.value
    design.formList.splice(index, 1)
    if (wasSelected) selectedId.value = (design.formList[index] ?? design.formList.at(-1))?.id
  }

  /**
   * Returns the design to save, or `undefined` if the user hasn't changed anything. A design that was stored
   * as `{ rpa: 'special', value: design }` is always saved again, because the engine expects only the design.
   */
  function edited(): string | undefined {
    const currentText = stringifyDesign(design)
    if (currentText !== originalText) return currentText
    const { design: former, wasWrapped } = unwrapDesign(storedDesign)
    return wasWrapped ? JSON.stringify(former) : undefined
  }

  return {
    design,
    edited,
    selectedId,
    selected: computed(() => design.formList[selectedIndex.value]),
    isFull,
    add,
    remove,
  }
}
