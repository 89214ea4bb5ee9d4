import type { ValueItem } from '@/api/console/atoms'
import type { ExtractedElement } from '@/api/engine/contract'
import { defineModal } from '@/ui'
import type { CustomElement } from '../controls/table-values'

export const textareaModal = defineModal<{ parameter: string; itemDataVal: ValueItem[] }, ValueItem[]>(
  () => import('./TextareaModal.vue'),
)

/**
 * Lets the user edit rules that replace text in mails. `option` and the result contain the rules as JSON
 * text.
 */
export const emailTextReplaceModal = defineModal<{ option: string }, string>(
  () => import('./EmailTextReplaceModal.vue'),
)

export const contractValidateModal = defineModal<{ dataList: ExtractedElement[] }>(
  () => import('./ContractValidateModal.vue'),
)

/**
 * Lets the user describe an item that a robot looks for in contracts, such as the name of a party. Without
 * `record`, the user creates a new description.
 */
export const contractEleModal = defineModal<
  { record?: CustomElement; customData: CustomElement[] },
  CustomElement
>(() => import('./ContractEleModal.vue'))

/**
 * Lets the user choose one of the files that are shared with all robots. `itemDataVal` is the id of the
 * current file. The result is the id of the newly chosen file.
 */
export const fileManageModal = defineModal<{ itemDataVal: string }, string>(
  () => import('./FileManageModal.vue'),
)
