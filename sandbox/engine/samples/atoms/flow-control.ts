/*
 * Describes the actions that steer a flow: conditions, loops, error handling and a few general
 * steps, together with the markers that close blocks. If, Else if and While share one set of
 * condition fields and one row text, so they look and behave alike in the editor. Actions without
 * settings are made by `marker`, and the end markers by three thin wrappers around it. The groups
 * are built while the module loads, so the constants and helpers they use have to be defined above
 * them.
 */
import { type Bilingual, t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { atom, blockAtom, number, optional, result, select, text } from './define'

/**
 * These conditions need a second value. They are kept apart from `tests` because their keys also
 * decide when the field `args2` is displayed: a condition added here gets the second field without
 * further changes. `==` comes first and is therefore the default.
 */
const comparisons = {
  '==': t('等于', 'equals'),
  '!=': t('不等于', 'does not equal'),
  '>': t('大于', 'is greater than'),
  '>=': t('大于等于', 'is at least'),
  '<': t('小于', 'is less than'),
  '<=': t('小于等于', 'is at most'),
  contains: t('包含', 'contains'),
  not_contains: t('不包含', 'does not contain'),
  startswith: t('开头是', 'starts with'),
  endswith: t('结尾是', 'ends with'),
}
/**
 * These conditions look at the first value alone, so choosing one hides `args2`. The keys `true`
 * and `false` are property names and reach the options as strings, not as booleans.
 */
const tests = {
  isnull: t('为空', 'is empty'),
  notnull: t('不为空', 'is not empty'),
  true: t('成立', 'is true'),
  false: t('不成立', 'is false'),
}
/**
 * The spread puts the comparisons before the tests, which fixes both the order in the list and the
 * default. `when` receives the field to watch, followed by the ten comparison keys. With
 * `contains` selected, the generated expression finds it among them and shows `args2`; with
 * `isnull` it doesn't, and the field disappears. `args2` is optional, so it may also stay empty
 * while displayed. Three blocks use this very array, so a change in place affects them together.
 */
const conditionInputs = [
  text('args1', t('要判断的值', 'Value to test'), { types: 'Any' }),
  select('condition', t('条件', 'Condition'), { ...comparisons, ...tests }),
  optional('args2', t('比较的值', 'Compare with'), {
    types: 'Any',
    when: ['condition', ...Object.keys(comparisons)],
  }),
]
/**
 * This text describes the condition of actions such as If. When the parameter `args2` is hidden, the editor
 * has to remove its placeholder from the text. The editor only does this for placeholders of the form
 * `@{key||key:null}`.
 */
const CONDITION = '@{args1} @{condition} @{args2||args2:null}'

/**
 * Makes a block action without inputs or outputs, whose row doubles as its help text. An action
 * that needs a field has to use `blockAtom` directly, as Catch does for its error variable. The
 * default icon suits end markers; others pass their own.
 */
const marker = (key: string, title: Bilingual, row: Bilingual, icon = 'atom-end') =>
  blockAtom(key, title, { icon, row, help: row })
/**
 * Takes nothing but the key, so that it can be handed to `map`: the index that `map` passes as
 * well is ignored. `marker` itself would take that index for the title. It also closes the block
 * that tests for an image.
 */
const ifEnd = (key: string) =>
  marker(key, t('条件结束', 'End if'), t('条件判断到此结束', 'The condition ends here'))
/**
 * One wording serves the five kinds of loop ends, which differ in their key alone.
 */
const loopEnd = (key: string) =>
  marker(key, t('循环结束', 'End loop'), t('回到循环开头', 'Back to the top of the loop'))
/**
 * Used for the ends of Try, Catch and Finally, so the three look the same in a flow and are told
 * apart by their keys.
 */
const tryEnd = (key: string) =>
  marker(key, t('尝试结束', 'End try'), t('出错处理到此结束', 'Error handling ends here'))

/**
 * If and Else if take the same fields, so both rows can contain `CONDITION`. Else has nothing to
 * configure and is a `marker`, with its own icon in place of the one for ends. The matching end
 * markers are in `blockMarkers`, outside this group.
 */
export const conditionAtoms: AtomGroup = {
  key: 'conditions',
  title: t('条件判断', 'Conditions'),
  icon: 'atom-if',
  atoms: [
    blockAtom('Code.If', t('如果', 'If'), {
      icon: 'atom-if',
      row: t(`如果 ${CONDITION}，则执行以下步骤`, `If ${CONDITION}`),
      help: t(
        '条件成立时才执行其中的步骤。两边都是数字时按大小比较。',
        'Runs its steps only when the condition holds. Two numbers are compared by size.',
      ),
      inputs: conditionInputs,
    }),
    blockAtom('Code.ElseIf', t('否则如果', 'Else if'), {
      icon: 'atom-else',
      row: t(`否则如果 ${CONDITION}，则执行以下步骤`, `Otherwise, if ${CONDITION}`),
      help: t(
        '放在“如果”之中：前面的条件都不成立时，再判断这一条。',
        'Goes inside an If: tested when no condition above it holds.',
      ),
      inputs: conditionInputs,
    }),
    marker(
      'Code.Else',
      t('否则', 'Else'),
      t('以上条件都不成立时，执行以下步骤', 'When no condition above holds'),
      'atom-else',
    ),
  ],
}

/**
 * The count includes both ends: with the defaults 1, 10 and 1, the steps run ten times, with
 * `index` going from 1 to 10. `Code.ForList` has a second output, `position`, that its row doesn't
 * mention. While reuses the condition fields and is tested before each round, so its steps may not
 * run at all.
 */
export const loopAtoms: AtomGroup = {
  key: 'loops',
  title: t('循环', 'Loops'),
  icon: 'atom-loop',
  atoms: [
    blockAtom('Code.ForStep', t('次数循环', 'Count loop'), {
      icon: 'atom-loop',
      row: t(
        '从 @{start} 数到 @{end}，每次加 @{step}，当前的数保存到 @{index}',
        'Count from @{start} to @{end} in steps of @{step}, as @{index}',
      ),
      help: t(
        '每数一个数执行一遍其中的步骤，包含起止两个数。',
        'Runs its steps once for each number, the first and the last included.',
      ),
      inputs: [
        number('start', t('从', 'From'), 1),
        number('end', t('到', 'To'), 10),
        number('step', t('每次加', 'Step'), 1),
      ],
      outputs: [result('index', t('当前的数', 'Current number'), 'Int')],
    }),
    blockAtom('Code.ForList', t('列表循环', 'For each item'), {
      icon: 'atom-list',
      row: t('依次取出 @{list} 的每一项，保存到 @{item}', 'For each item of @{list}, as @{item}'),
      help: t('对列表的每一项执行一遍其中的步骤。', 'Runs its steps once for each item of a list.'),
      inputs: [text('list', t('列表', 'List'), { types: 'List' })],
      outputs: [
        result('item', t('当前项', 'Current item'), 'Any'),
        result('position', t('第几项', 'Its position'), 'Int'),
      ],
    }),
    blockAtom('Code.ForDict', t('字典循环', 'For each entry'), {
      icon: 'atom-dictionary',
      row: t(
        '依次取出 @{dictionary} 的每一条，保存到 @{key} 和 @{value}',
        'For each entry of @{dictionary}, as @{key} and @{value}',
      ),
      help: t(
        '对字典的每一对名称和值执行一遍其中的步骤。',
        'Runs its steps once for each name and value of a dictionary.',
      ),
      inputs: [text('dictionary', t('字典', 'Dictionary'), { types: 'Dict' })],
      outputs: [result('key', t('名称', 'Name')), result('value', t('值', 'Value'), 'Any')],
    }),
    blockAtom('Code.While', t('条件循环', 'While'), {
      icon: 'atom-loop',
      row: t(`只要 ${CONDITION}，就重复以下步骤`, `Repeat while ${CONDITION}`),
      help: t(
        '每一遍之前先判断条件，不成立时结束。',
        'Tests the condition before each round, and ends when it no longer holds.',
      ),
      inputs: conditionInputs,
    }),
    marker(
      'Code.Break',
      t('退出循环', 'Exit loop'),
      t('立即结束所在的循环', 'Leave the loop at once'),
      'atom-break',
    ),
    marker(
      'Code.Continue',
      t('继续下一次循环', 'Next round'),
      t('跳过剩余步骤，开始下一遍', 'Skip the rest of this round'),
      'atom-continue',
    ),
  ],
}

/**
 * Logging, waiting and raising an error are made with `atom` and so lack the `noAdvanced` flag
 * that the markers for Try, Finally and Group carry. Catch is missing from this group on purpose:
 * it belongs to `blockMarkers`, with the actions the palette doesn't offer. The help of
 * `Common.raise` and the row of Try refer to it by its title, so the wording has to stay the same
 * in these places.
 */
export const flowAtoms: AtomGroup = {
  key: 'flow',
  title: t('流程控制', 'Flow'),
  icon: 'atom-try',
  atoms: [
    atom('Common.print', t('打印日志', 'Write to log'), {
      icon: 'atom-log',
      row: t('在日志中写入 @{message}', 'Write @{message} to the log'),
      help: t(
        '在运行日志中写一行，用来查看进度或变量的值。',
        'Adds a line to the run log, to show progress or the value of a variable.',
      ),
      inputs: [
        text('message', t('内容', 'Message'), { types: 'Any' }),
        select('level', t('级别', 'Level'), {
          info: t('信息', 'Information'),
          warning: t('警告', 'Warning'),
          error: t('错误', 'Error'),
        }),
      ],
    }),
    atom('Common.wait', t('等待', 'Wait'), {
      icon: 'atom-wait',
      row: t('等待 @{seconds} 秒', 'Wait @{seconds} seconds'),
      help: t(
        '暂停一段时间再继续，可以填小数。',
        'Pauses before the next step. Fractions of a second are allowed.',
      ),
      inputs: [number('seconds', t('秒数', 'Seconds'), 1)],
    }),
    marker(
      'Code.Try',
      t('尝试执行', 'Try'),
      t('执行以下步骤，出错时转到“捕获错误”', 'Run these steps; after an error go on at Catch'),
      'atom-try',
    ),
    marker(
      'Code.Finally',
      t('最终执行', 'Finally'),
      t('无论是否出错，都执行以下步骤', 'Run these steps with or without an error'),
      'atom-try',
    ),
    atom('Common.raise', t('报告错误', 'Raise an error'), {
      icon: 'atom-catch',
      row: t('以错误 @{message} 中止', 'Fail with the error @{message}'),
      help: t(
        '让运行失败；在“尝试执行”之中则转到“捕获错误”。',
        'Makes the run fail. Inside a Try it goes on at Catch.',
      ),
      inputs: [text('message', t('错误说明', 'What is wrong'))],
    }),
    marker(
      'Code.Group',
      t('编组', 'Group'),
      t('把相关的步骤放在一起', 'Keeps related steps together'),
      'group-start',
    ),
  ],
}

/**
 * Kinds of actions that the editor's palette doesn't offer. They are either inserted together with the start
 * of their block, as End If with If, or only occur in older flows.
 */
export const blockMarkers = [
  blockAtom('Code.Catch', t('捕获错误', 'Catch'), {
    icon: 'atom-catch',
    row: t('出错时执行以下步骤，错误说明保存到 @{error}', 'After an error, described in @{error}'),
    help: t('“尝试执行”中的步骤出错时，从这里继续。', 'Where the run goes on when a step of the Try fails.'),
    outputs: [result('error', t('错误说明', 'What went wrong'))],
  }),
  marker('Code.GroupEnd', t('编组', 'Group'), t('编组到此结束', 'The group ends here'), 'group-end'),
  ...['Code.IfEnd', 'Code.ElseIfEnd', 'Code.ElseEnd', 'CV.is_image_exist_end'].map(ifEnd),
  ...['Code.ForEnd', 'Code.WhileEnd', 'Code.ForStepEnd', 'Code.ForListEnd', 'Code.ForDictEnd'].map(loopEnd),
  ...['Code.TryEnd', 'Code.CatchEnd', 'Code.FinallyEnd'].map(tryEnd),
]
