/*
 * Describes the palette group for variables, arithmetic, text, lists and dates as plain data;
 * nothing here carries out an action. `atom` builds each definition from a title, a row text, a
 * help text and fields made by the helpers of `./define`. A placeholder such as `@{left}` in a row
 * names the key of an input or output of the same definition, so a key and both translations of
 * its row have to change together. The date formats are exported because the dialog that asks for
 * a date offers them too.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { atom, control, number, optional, result, select, text } from './define'

/**
 * The keys become the option values and the texts are just their labels, so renaming a key changes
 * what a step stores, not merely its wording. `select` takes the first entry as the default: both
 * the date action below and the date dialog start with `YYYY-MM-DD`, and putting another entry
 * first changes both.
 */
export const timeFormats = {
  'YYYY-MM-DD': t('年-月-日', 'Year-month-day'),
  'YYYY-MM-DD HH:mm': t('年-月-日 时:分', 'Year-month-day hour:minute'),
  'YYYY-MM-DD HH:mm:ss': t('年-月-日 时:分:秒', 'Year-month-day hour:minute:second'),
  'YYYY/MM/DD': t('年/月/日', 'Year/month/day'),
}

/**
 * Some defaults decide what a new step does. `Data.split_text` starts with a comma as its
 * separator; splitting by line takes emptying that field, which the row then words as `line
 * break`. `Data.shift_date` starts without a date and with `days` as the string `'0'`, because
 * `number` converts its default to a string; according to the help texts, that gives today.
 * `Data.append_item` has no outputs, since it extends the list variable given as its input.
 */
export const dataAtoms: AtomGroup = {
  key: 'data',
  title: t('变量与数据', 'Variables and data'),
  icon: 'atom-variable',
  atoms: [
    atom('Data.set_variable', t('设置变量', 'Set variable'), {
      icon: 'atom-variable',
      row: t('把 @{variable} 设为 @{value:空}', 'Set @{variable} to @{value:nothing}'),
      help: t(
        '记住一个值，供后面的步骤使用。列表写作 ["甲", "乙"]，字典写作 {"名称": "值"}。',
        'Keeps a value for later steps. Write a list as ["a", "b"], a dictionary as {"name": "value"}.',
      ),
      inputs: [
        optional('value', t('值', 'Value'), { types: 'Any' }),
        select('value_type', t('保存为', 'Keep as'), {
          Any: t('原样', 'Unchanged'),
          Str: t('文本', 'Text'),
          Float: t('数字', 'Number'),
          Bool: t('是或否', 'Yes or no'),
          List: t('列表', 'List'),
          Dict: t('字典', 'Dictionary'),
        }),
      ],
      outputs: [result('variable', t('变量', 'Variable'), 'Any')],
    }),
    atom('Data.calculate', t('计算', 'Calculate'), {
      icon: 'atom-calculate',
      row: t(
        '计算 @{left} @{operator} @{right}，结果保存到 @{number}',
        'Calculate @{left} @{operator} @{right}, as @{number}',
      ),
      help: t(
        '对两个数做加减乘除。结果可以存回其中一个变量，用来累加。',
        'Works out a sum of two numbers. Keep the result in one of them to add things up.',
      ),
      inputs: [
        text('left', t('第一个数', 'First number'), { types: 'Float' }),
        select('operator', t('运算', 'Operation'), {
          '+': t('加', 'plus'),
          '-': t('减', 'minus'),
          '*': t('乘', 'times'),
          '/': t('除以', 'divided by'),
          '%': t('取余', 'modulo'),
        }),
        text('right', t('第二个数', 'Second number'), { types: 'Float' }),
        control('FONTSIZENUMBER', 'decimals', t('最多保留几位小数', 'Decimal places at most'), {
          types: 'Int',
          default: 10,
          min: 0,
          max: 10,
          level: 'advanced',
        }),
      ],
      outputs: [result('number', t('结果', 'Result'), 'Float')],
    }),
    atom('Data.split_text', t('拆分文本', 'Split text'), {
      icon: 'atom-text',
      row: t(
        '按 @{separator:换行} 拆分 @{text}，保存到 @{parts}',
        'Split @{text} at each @{separator:line break}, as @{parts}',
      ),
      help: t(
        '把一段文本拆成列表。不填分隔符则按行拆分。',
        'Turns a text into a list. Without a separator, each line is an item.',
      ),
      inputs: [
        text('text', t('文本', 'Text')),
        optional('separator', t('分隔符', 'Separator'), { default: ',' }),
      ],
      outputs: [result('parts', t('列表', 'List'), 'List')],
    }),
    atom('Data.append_item', t('加入列表', 'Add to list'), {
      icon: 'atom-list',
      row: t('把 @{item} 加到 @{list} 的末尾', 'Add @{item} to the end of @{list}'),
      help: t(
        '在列表变量的末尾加一项。先用“设置变量”建立列表。',
        'Adds an item to a list variable. Make the list with Set variable first.',
      ),
      inputs: [
        text('list', t('列表变量', 'List variable'), { types: 'List' }),
        text('item', t('新的一项', 'New item'), { types: 'Any' }),
      ],
    }),
    atom('Data.shift_date', t('获取日期', 'Get a date'), {
      icon: 'atom-date',
      row: t(
        '取 @{from:现在} 之后 @{days} 天的日期，保存到 @{date}',
        'Get the date @{days} days after @{from:now}, as @{date}',
      ),
      help: t(
        '得到今天，或某一天前后的日期。往前数用负数。',
        'Gives today, or a date before or after another. Count back with a negative number.',
      ),
      inputs: [
        control('INPUT_VARIABLE_PYTHON_DATETIME', 'from', t('起始时间', 'Starting from'), {
          types: 'Date',
          tip: t('不填表示现在', 'Empty means now'),
        }),
        number('days', t('相隔天数', 'Days'), 0),
        select('format', t('格式', 'Format'), timeFormats),
      ],
      outputs: [result('date', t('日期', 'Date'), 'Date')],
    }),
  ],
}
