/** Give formatted text the look of the component kit's own. */
export const textClass = 'ant-typography'
export const tableRowClass = 'ant-table-row'
export const tableHeaderClass = 'ant-table-header-cell ant-table-cell'
export const tableCellClass = 'ant-table-cell'
