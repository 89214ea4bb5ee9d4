import type { ValueItem } from '@/api/console/atoms'
import type { ExtractedElement } from '@/api/engine/contract'
import { defineModal } from '@/ui'
import type { CustomElement } from '../controls/table-values'

export const textareaModal = defineModal<{ parameter: string; itemDataVal: ValueItem[] }, ValueItem[]>(
  () => import('./TextareaModal.vue'),
)

/** Takes and answers the JSON text of the rules. */
export const emailTextReplaceModal = defineModal<{ option: string }, string>(
  () => import('./EmailTextReplaceModal.vue'),
)

export const contractValidateModal = defineModal<{ dataList: ExtractedElement[] }>(
  () => import('./ContractValidateModal.vue'),
)

/** Edits the record, or makes a new one. */
export const contractEleModal = defineModal<
  { record?: CustomElement; customData: CustomElement[] },
  CustomElement
>(() => import('./ContractEleModal.vue'))

/** Takes and answers the id of a shared file. */
export const fileManageModal = defineModal<{ itemDataVal: string }, string>(
  () => import('./FileManageModal.vue'),
)
