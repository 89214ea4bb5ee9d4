/** CSS classes that give formatted text and tables the look of Ant Design Vue. */
export const textClass = 'ant-typography'
export const tableRowClass = 'ant-table-row'
export const tableHeaderClass = 'ant-table-header-cell ant-table-cell'
export const tableCellClass = 'ant-table-cell'
