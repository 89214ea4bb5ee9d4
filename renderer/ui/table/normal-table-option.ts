import type { ButtonProps, PaginationProps, TableColumnsType, TableProps, TooltipProps } from 'ant-design-vue'
import type { HTMLAttributes, StyleValue, VNodeChild } from 'vue'

export interface TablePage<Row> {
  records: Row[]
  /** Rows on all pages. */
  total: number
}

/**
 * One list: what it shows, how it is loaded and what its header offers. Texts may be message keys or
 * finished texts. The table keeps this very object: what a page means to change later, other than `params`,
 * must be reactive.
 */
export interface NormalTableOption<Row extends object, Params extends object = object> {
  getData?(params: Params): Promise<TablePage<Row>>
  /** The query. Search fields, paging and sorting write into it; without it nothing is loaded by itself. */
  params?: Params
  tableProps?: TableProps<Row> & { columns: TableColumnsType<Row>; class?: HTMLAttributes['class'] }
  formList?: NormalTableFormItem[]
  buttonList?: NormalTableButton[]
  page?: boolean
  pageParams?: { pageNoName?: string; pageSizeName?: string }
  orderParams?: { orderName?: string; orderStatus?: string }
  pageConfig?: PaginationProps
  /** False leaves the first load to the page. */
  immediate?: boolean
  /** Tells rows that are higher than usual, so that the table knows when they no longer fit. */
  tableCellHeight?: number
  skeleton?: boolean
  emptyConfig?: { description?: string; actionText?: string; onAction?: () => void }
  emptyText?: string
  size?: TableProps<Row>['size']
  formListAlign?: 'left' | 'right'
  buttonListAlign?: 'left' | 'right'
  headerClass?: HTMLAttributes['class']
}

interface FormItemBase {
  /** Shown before the field, and the name in its default placeholder. */
  label?: string
  hidden?: boolean
  /** Everything else is handed to the field's control. */
  [controlProperty: string]: unknown
}

interface BoundFormItem extends FormItemBase {
  /** The entry of `params` that the field edits. */
  bind?: string
  placeholder?: string
}

export interface InputFormItem extends BoundFormItem {
  componentType: 'input'
  /** Leaves value and handlers to the item itself. */
  isTrim?: boolean
  clickFn?: (event: MouseEvent) => void
}

export interface SelectFormItem extends BoundFormItem {
  componentType: 'select'
  options: readonly object[]
  labelKey?: string
  valueKey?: string
  disabledKey?: string
  style?: StyleValue
}

export interface DatePickerFormItem extends BoundFormItem {
  componentType: 'datePicker'
}

export interface ButtonFormItem extends NormalTableButton {
  componentType: 'button'
}

export interface BackFormItem extends FormItemBase {
  componentType: 'back'
  backFn: () => void
}

export interface FilterFormItem extends FormItemBase {
  componentType: 'filter'
  filterGroups: FilterGroup[]
  placement?: TooltipProps['placement']
  reset?: boolean
}

export interface RenderFormItem extends FormItemBase {
  componentType?: undefined
  render: () => VNodeChild
}

export type NormalTableFormItem =
  | InputFormItem
  | SelectFormItem
  | DatePickerFormItem
  | ButtonFormItem
  | BackFormItem
  | FilterFormItem
  | RenderFormItem

export interface NormalTableButton {
  label: string
  clickFn?: (event: MouseEvent) => void
  btnType?: 'dropdown'
  /** The entries of a drop-down button. */
  options?: { key: string; label: string; clickFn: () => void }[]
  class?: HTMLAttributes['class']
  hidden?: boolean
  danger?: boolean
  /** The permission that the button stands for; no business of the table. */
  action?: string
  type?: ButtonProps['type']
  /** Everything else is handed to the button. */
  [buttonProperty: string]: unknown
}

export interface FilterGroup {
  groupName: string
  multiSelect: boolean
  options: { label: string; value: unknown; checked?: boolean }[]
}

/** What a page reaches through its reference to the table. */
export interface NormalTableHandle<Row extends object, Params extends object = object> {
  /** The rows of the current page. A field that changes in place is drawn anew. */
  tableData: Row[]
  localOption: NormalTableOption<Row, Params>
  /** Loads the current page again. */
  fetchTableData: () => Promise<void>
  /** Loads again after rows were deleted, on the last page that is left if need be. */
  refreshWithDelete: (count?: number) => Promise<void>
}
