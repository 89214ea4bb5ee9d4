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

/** Lets the user edit the custom element `record`, or create a custom element if `record` is undefined. */
export const contractEleModal = defineModal<
  { record?: CustomElement; customData: CustomElement[] },
  CustomElement
>(() => import('./ContractEleModal.vue'))

/** Lets the user choose a shared file. `itemDataVal` and the result are the id of the file. */
export const fileManageModal = defineModal<{ itemDataVal: string }, string>(
  () => import('./FileManageModal.vue'),
)
