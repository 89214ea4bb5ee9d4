/*
 * Describes the actions on two kinds of tables: the robot's own data table, and workbooks in
 * Excel. The data table needs no handle, whereas `Excel.open_excel` yields an `ExcelObj` that the
 * other Excel actions take as input. The fields for rows, columns and loop results are declared
 * once and shared, so both kinds address cells alike. An edit to one of these constants changes
 * several actions.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import {
  atom,
  blockAtom,
  checkboxes,
  control,
  number,
  optional,
  path,
  realEngineOnly,
  result,
  text,
  toggle,
} from './define'

/**
 * Rows count from 1, so a heading in the first row has the number 1.
 */
const row = number('row', t('行', 'Row'), 1, { types: 'Int' })
/**
 * A text field, because a column can be given as a letter or as a number. With the defaults of
 * `row` and `column`, an action points to the top left cell.
 */
const column = text('column', t('列', 'Column'), {
  default: 'A',
  tip: t('字母（A、B…）或数字（1、2…）', 'A letter (A, B…) or a number (1, 2…)'),
})
/**
 * Both loops start here. With 2, a table of five rows gives four rounds, for rows 2 to 5.
 */
const firstRow = number('start_row', t('从第几行开始', 'First row'), 1, {
  types: 'Int',
  tip: t('有表头时填 2', '2 skips a heading'),
})
/**
 * The `row` texts of both loops contain `@{cells}`, so this key can't change without them.
 */
const rowResults = [
  result('cells', t('这一行的各列', 'Cells of the row'), 'List'),
  result('row_number', t('行号', 'Row number'), 'Int'),
]
/**
 * The key is `excel`, although the matching output of `Excel.open_excel` is called `workbook`.
 * What connects the two is the type `ExcelObj`.
 */
const workbook = text('excel', t('工作簿', 'Workbook'), { types: 'ExcelObj' })

/**
 * `value` is optional, and the row text of `write_cell` has the wording "nothing" for that case.
 * The number that `append_row` returns can serve as `row` in a later `write_cell` or `read_cell`.
 * The content outlasts a run, so a flow that appends rows adds to the old ones unless it runs
 * `DataTable.clear` first.
 */
export const dataTableAtoms: AtomGroup = {
  key: 'data-table',
  title: t('数据表格', 'Data table'),
  icon: 'sheet',
  atoms: [
    atom('DataTable.write_cell', t('写入单元格', 'Write cell'), {
      icon: 'sheet',
      row: t(
        '把 @{value:空} 写入第 @{row} 行 @{column} 列',
        'Write @{value:nothing} to row @{row}, column @{column}',
      ),
      help: t(
        '写入应用自带的数据表格，它在编辑器的下方。',
        "Writes to the robot's own data table, at the bottom of the editor.",
      ),
      inputs: [row, column, optional('value', t('内容', 'Value'), { types: 'Any' })],
    }),
    atom('DataTable.read_cell', t('读取单元格', 'Read cell'), {
      icon: 'sheet',
      row: t(
        '读取第 @{row} 行 @{column} 列，保存到 @{cell}',
        'Read row @{row}, column @{column}, as @{cell}',
      ),
      help: t(
        '读取数据表格的一个单元格。空单元格得到空文本。',
        'Reads one cell of the data table. An empty cell gives an empty text.',
      ),
      inputs: [row, column],
      outputs: [result('cell', t('内容', 'Value'), 'Any')],
    }),
    atom('DataTable.append_row', t('追加一行', 'Add a row'), {
      icon: 'sheet',
      row: t('在数据表格末尾追加 @{cells}', 'Add @{cells} below the last row'),
      help: t(
        '把一个列表写成新的一行，例如 ["姓名", "金额"]。',
        'Writes a list as a new row, such as ["Name", "Amount"].',
      ),
      inputs: [
        text('cells', t('各列的内容', 'Cells'), {
          types: 'List',
          tip: t('写成列表，例如 ["姓名", 100]', 'A list, such as ["Name", 100]'),
        }),
      ],
      outputs: [result('row_number', t('新行的行号', 'Number of the new row'), 'Int')],
    }),
    blockAtom('DataTable.loop_data_table', t('循环数据表格', 'For each table row'), {
      icon: 'atom-loop',
      row: t(
        '从第 @{start_row} 行起依次取出每一行，保存到 @{cells}',
        'For each row from row @{start_row} on, as @{cells}',
      ),
      help: t(
        '对数据表格现有的每一行执行一遍其中的步骤。',
        'Runs its steps once for each row that the data table has.',
      ),
      inputs: [firstRow],
      outputs: rowResults,
    }),
    atom('DataTable.clear', t('清空数据表格', 'Clear the table'), {
      icon: 'clear-outlined',
      row: t('删除数据表格的全部内容', 'Remove everything from the data table'),
      help: t(
        '数据表格会保留上次运行的内容；想从头写起，先清空它。',
        'The table keeps what the last run wrote. Clear it to start afresh.',
      ),
    }),
  ],
}

/**
 * A flow has to open a workbook before the loop or the formatting, since both take the `ExcelObj`
 * that `open_excel` returns. The limit of 31 characters for `sheet` is Excel's own limit for sheet
 * names. The closing `map` wraps every atom of this group in `realEngineOnly`.
 */
export const excelAtoms: AtomGroup = {
  key: 'excel',
  title: t('Excel', 'Excel'),
  icon: 'atom-excel',
  atoms: [
    atom('Excel.open_excel', t('打开工作簿', 'Open workbook'), {
      icon: 'atom-excel',
      row: t('打开 @{file_path}，保存到 @{workbook}', 'Open @{file_path}, as @{workbook}'),
      help: t('在 Excel 中打开一个文件。', 'Opens a file in Excel.'),
      inputs: [
        path('file_path', t('文件', 'File'), 'file', {
          params: { file_type: 'file', filters: ['.xlsx', '.xls'] },
        }),
        toggle('visible', t('显示窗口', 'Show its window'), true),
      ],
      outputs: [result('workbook', t('工作簿', 'Workbook'), 'ExcelObj')],
    }),
    blockAtom('Excel.loop_excel_content', t('循环工作表', 'For each sheet row'), {
      icon: 'atom-loop',
      row: t(
        '依次取出 @{excel} 中 @{sheet:当前工作表} 的每一行，保存到 @{cells}',
        'For each row of @{sheet:the current sheet} in @{excel}, as @{cells}',
      ),
      help: t('对工作表的每一行执行一遍其中的步骤。', 'Runs its steps once for each row of a sheet.'),
      inputs: [workbook, optional('sheet', t('工作表', 'Sheet'), { limitLength: [0, 31] }), firstRow],
      outputs: rowResults,
    }),
    atom('Excel.format_cell', t('设置单元格格式', 'Format cell'), {
      icon: 'palette',
      row: t(
        '设置 @{excel} 第 @{row} 行 @{column} 列的格式',
        'Format row @{row}, column @{column} of @{excel}',
      ),
      help: t('设置一个单元格的底色和字体。', 'Sets the fill and the font of a cell.'),
      inputs: [
        workbook,
        row,
        column,
        control('INPUT_VARIABLE_PYTHON_COLOR', 'fill', t('底色', 'Fill colour')),
        control('FONTSIZENUMBER', 'font_size', t('字号', 'Font size'), {
          types: 'Int',
          default: 11,
          min: 6,
          max: 72,
        }),
        checkboxes('font_style', t('字形', 'Font style'), {
          bold: t('加粗', 'Bold'),
          italic: t('斜体', 'Italic'),
          underline: t('下划线', 'Underline'),
        }),
      ],
    }),
  ].map(realEngineOnly),
}
