import type { ButtonProps, PaginationProps, TableColumnsType, TableProps, TooltipProps } from 'ant-design-vue'
import type { HTMLAttributes, StyleValue, VNodeChild } from 'vue'

export interface TablePage<Row> {
  records: Row[]
  /** Number of rows on all pages. */
  total: number
}

/**
 * Describes a list: its rows, how they are loaded, and the fields and buttons above them. Labels are either
 * keys of translations or plain texts. A page that changes this object later must make it reactive first,
 * unless the page changes only `params`.
 */
export interface NormalTableOption<Row extends object, Params extends object = object> {
  getData?(params: Params): Promise<TablePage<Row>>
  /**
   * The parameters for `getData`. They contain the values of the search fields, the page number and the
   * sorting. Without `params`, the list isn't loaded automatically when it appears.
   */
  params?: Params
  tableProps?: TableProps<Row> & { columns: TableColumnsType<Row>; class?: HTMLAttributes['class'] }
  formList?: NormalTableFormItem[]
  buttonList?: NormalTableButton[]
  page?: boolean
  pageParams?: { pageNoName?: string; pageSizeName?: string }
  orderParams?: { orderName?: string; orderStatus?: string }
  pageConfig?: PaginationProps
  /** Whether the list is loaded as soon as it appears. The default is true. */
  immediate?: boolean
  /**
   * Height of a row in pixels, if the rows are higher than usual. The table uses this height to calculate
   * whether all rows fit without scrolling.
   */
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
  /** Label in front of the field, and also a part of the default placeholder. */
  label?: string
  hidden?: boolean
  /** All other properties are passed to the input component. */
  [controlProperty: string]: unknown
}

interface BoundFormItem extends FormItemBase {
  /** Name of the property in `params` that the field changes. */
  bind?: string
  placeholder?: string
}

export interface InputFormItem extends BoundFormItem {
  componentType: 'input'
  /**
   * If true, the field doesn't read or change `params`, and needs its own `value` and `onUpdate:value`.
   * Despite its name, this option doesn't remove spaces.
   */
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
  /** Entries of the menu that the button opens. Only for buttons whose `btnType` is `dropdown`. */
  options?: { key: string; label: string; clickFn: () => void }[]
  class?: HTMLAttributes['class']
  hidden?: boolean
  danger?: boolean
  /**
   * The permission that a user needs for this button. The table ignores it, so the page has to check the
   * permission.
   */
  action?: string
  type?: ButtonProps['type']
  /** All other properties are passed to the button component. */
  [buttonProperty: string]: unknown
}

export interface FilterGroup {
  groupName: string
  multiSelect: boolean
  options: { label: string; value: unknown; checked?: boolean }[]
}

/** The members of a `NormalTable` that a page can use through a template ref. */
export interface NormalTableHandle<Row extends object, Params extends object = object> {
  /**
   * The rows that the table displays now. If other code changes a field of a row, the table displays the new
   * value.
   */
  tableData: Row[]
  localOption: NormalTableOption<Row, Params>
  /** Loads the current page again. */
  fetchTableData: () => Promise<void>
  /**
   * Loads the list again after `count` rows were deleted. If the current page no longer exists, the last page
   * is loaded.
   */
  refreshWithDelete: (count?: number) => Promise<void>
}
