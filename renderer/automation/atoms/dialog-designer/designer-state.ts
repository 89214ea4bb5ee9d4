import { computed, reactive, ref } from 'vue'
import { newControl, refreshControl } from '@/automation/dialog-form/catalogue'
import {
  maxDialogControls,
  readDesign,
  unwrapDesign,
  writeDesign,
  type DesignedKind,
} from '@/automation/dialog-form/design'

/** The working copy of a design, and which of its controls is selected. */
export function createDesigner(stored: string, title: string) {
  const read = readDesign(stored)
  const design = reactive({ ...read, title, formList: read.formList.map(refreshControl) })
  const opened = writeDesign({ ...design, title: read.title })
  const selectedId = ref(design.formList[0]?.id)
  const selectedIndex = computed(() => design.formList.findIndex(({ id }) => id === selectedId.value))
  const isFull = computed(() => design.formList.length >= maxDialogControls)

  /** Without a place it goes after the selected control, or to the end. */
  function add(kind: DesignedKind, index = selectedIndex.value + 1 || design.formList.length): void {
    if (isFull.value) return
    const control = newControl(kind, design.formList)
    design.formList.splice(index, 0, control)
    selectedId.value = control.id
  }

  function remove(index: number): void {
    const wasSelected = index === selectedIndex.value
    design.formList.splice(index, 1)
    if (wasSelected) selectedId.value = (design.formList[index] ?? design.formList.at(-1))?.id
  }

  /**
   * What to store. Nothing new when the user only had a look, since the titles of another language are no edit; but
   * the wrapper goes.
   */
  function edited(): string | undefined {
    const written = writeDesign(design)
    if (written !== opened) return written
    const { design: former, wasWrapped } = unwrapDesign(stored)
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
