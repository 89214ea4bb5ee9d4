/*
 * Describes the palette group of actions that ask the user something or show a message in a
 * window. Small helpers at the top produce the fields and help sentences that recur from dialog to
 * dialog, and each definition combines them with fields of its own. Where a setting makes sense
 * for one mode of a dialog, its `when` detail ties its display to the value of another field in
 * the same definition. The result of a dialog goes into the variable named by its single output.
 */
import { type Bilingual, t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { timeFormats } from './data'
import { atom, control, optional, path, radio, result, select, text, toggle } from './define'

/**
 * The label is separate from `title` because the file dialog has two title fields with keys of
 * their own, which show the same label.
 */
const WINDOW_TITLE = t('窗口标题', 'Window title')
/**
 * The key is fixed, so a definition can use this once. The form dialog relies on the key
 * `box_title` in its row. The field may be left empty, since `optional` sets `required` to false.
 */
const title = (defaultValue: Bilingual) => optional('box_title', WINDOW_TITLE, { default: defaultValue })
/**
 * Unlike `title`, this takes the key from the caller, because the dialogs store their question
 * under different names: `input_title`, `options_title` or `select_title`. The key has to match
 * the placeholder wherever the row shows the question, as `@{options_title}` does.
 */
const question = (key: string, defaultValue: Bilingual) =>
  optional(key, t('提示文字', 'Question'), { default: defaultValue })
/**
 * One object shared by five of the dialogs. The form dialog leaves it out and has a button of the
 * same control type, with another key, for designing the form.
 */
const preview = control('MODALBUTTON', 'preview_button', t('预览', 'Preview'))
/**
 * Appends the sentence about cancelling to both translations. The English part adds a space and
 * the Chinese part doesn't, so each argument has to be a complete sentence with its final
 * punctuation. The message box and the form don't use this, because they report a cancel as the
 * value `cancel` and not as an empty result.
 */
const withCancel = (chinese: string, english: string) =>
  t(`${chinese}用户取消时结果为空。`, `${english} The result is empty when the user cancels.`)
/**
 * Builds one entry for the default of the options list. The visible text sits two levels down, in
 * the `value` of the single item of the inner list, and stays bilingual there. The two default
 * entries get different `rId` values, `first` and `second`.
 */
const option = (rId: string, value: Bilingual) => ({
  rId,
  value: { rpa: 'special', value: [{ type: 'other', value }] },
})

/**
 * Conditional fields come in pairs. With `input_type` at its default `text`, the expression
 * `return ["text"].includes($this.input_type.value)` is true and shows the default text, while the
 * one for `pwd` is false and hides the password field. The date dialog does the same for a date
 * and a period. In the file dialog, choosing `folder` swaps the title field and also hides the
 * file type and the switch for several files. `default_path` passes `required: false`, which
 * overrides the `true` set by `path`. The first argument of `when` must be the key of a field in
 * the same definition.
 */
export const dialogAtoms: AtomGroup = {
  key: 'dialogs',
  title: t('对话框', 'Dialogs'),
  icon: 'atom-dialog',
  atoms: [
    atom('Dialog.message_box', t('消息提示框', 'Show a message'), {
      icon: 'atom-notice',
      row: t(
        '显示消息 @{message_content}，按下的按钮保存到 @{button}',
        'Show @{message_content}; keep the pressed button as @{button}',
      ),
      help: t(
        '显示一条消息并等待用户。结果是 confirm、cancel、yes 或 no。',
        'Shows a message and waits for the user. The result is confirm, cancel, yes or no.',
      ),
      inputs: [
        title(t('提示', 'Message')),
        select('message_type', t('类型', 'Kind'), {
          message: t('信息', 'Information'),
          question: t('询问', 'Question'),
          warning: t('警告', 'Warning'),
          error: t('错误', 'Error'),
        }),
        text('message_content', t('消息', 'Message')),
        select('button_type', t('按钮', 'Buttons'), {
          confirm: t('确定', 'Confirm'),
          confirm_cancel: t('确定、取消', 'Confirm, Cancel'),
          yes_no: t('是、否', 'Yes, No'),
          yes_no_cancel: t('是、否、取消', 'Yes, No, Cancel'),
        }),
        preview,
      ],
      outputs: [result('button', t('按下的按钮', 'Pressed button'))],
    }),
    atom('Dialog.input_box', t('输入对话框', 'Ask for text'), {
      icon: 'atom-input',
      row: t('询问 @{input_title}，回答保存到 @{answer}', 'Ask @{input_title}; keep the answer as @{answer}'),
      help: withCancel(
        '请用户输入一段文字、一个数或密码。',
        'Asks the user for a text, a number or a password.',
      ),
      inputs: [
        title(t('请输入', 'Your input')),
        radio('input_type', t('输入类型', 'Kind'), { text: t('文本', 'Text'), pwd: t('密码', 'Password') }),
        question('input_title', t('请输入内容', 'Please enter a value')),
        optional('default_input_text', t('默认值', 'Default'), { when: ['input_type', 'text'] }),
        control('DEFAULTPASSWORD', 'default_input_pwd', t('默认密码', 'Default password'), {
          types: 'Password',
          when: ['input_type', 'pwd'],
        }),
        preview,
      ],
      outputs: [result('answer', t('回答', 'Answer'))],
    }),
    atom('Dialog.select_box', t('选择对话框', 'Ask for a choice'), {
      icon: 'atom-list',
      row: t(
        '请用户选择 @{options_title}，保存到 @{choice}',
        'Offer the choice @{options_title}; keep it as @{choice}',
      ),
      help: withCancel(
        '请用户从几个选项中选择；多选得到列表。',
        'Lets the user choose from options; several give a list.',
      ),
      inputs: [
        title(t('请选择', 'Your choice')),
        radio('select_type', t('选择方式', 'How many'), {
          single: t('单选', 'One'),
          multi: t('多选', 'Several'),
        }),
        question('options_title', t('请选择', 'Please choose')),
        control('OPTIONSLIST', 'options', t('选项', 'Options'), {
          types: 'List',
          default: [option('first', t('选项1', 'Option 1')), option('second', t('选项2', 'Option 2'))],
        }),
        preview,
      ],
      outputs: [result('choice', t('所选内容', 'Choice'), 'Any')],
    }),
    atom('Dialog.select_time_box', t('日期时间对话框', 'Ask for a date'), {
      icon: 'atom-date',
      row: t(
        '请用户选择 @{time_type}，保存到 @{chosen_time}',
        'Ask for @{time_type}; keep it as @{chosen_time}',
      ),
      help: withCancel(
        '请用户选择日期；时间段得到起止两项的列表。',
        'Asks for a date; a period gives a list of its start and end.',
      ),
      inputs: [
        title(t('选择时间', 'Choose a date')),
        radio('time_type', t('选择什么', 'What to ask for'), {
          time: t('时间点', 'a date'),
          time_range: t('时间段', 'a period'),
        }),
        select('time_format', t('格式', 'Format'), timeFormats),
        question('input_title', t('请选择时间', 'Please choose a date')),
        control('DEFAULTDATEPICKER', 'default_time', t('默认时间', 'Default date'), {
          when: ['time_type', 'time'],
        }),
        control('RANGEDATEPICKER', 'default_time_range', t('默认时间段', 'Default period'), {
          types: 'List',
          default: [],
          when: ['time_type', 'time_range'],
        }),
        preview,
      ],
      outputs: [result('chosen_time', t('所选时间', 'Chosen date'), 'Any')],
    }),
    atom('Dialog.select_file_box', t('文件选择对话框', 'Ask for a file'), {
      icon: 'atom-folder',
      row: t(
        '请用户选择 @{open_type}，路径保存到 @{chosen_path}',
        'Ask for @{open_type}; keep its path as @{chosen_path}',
      ),
      help: withCancel(
        '请用户选择文件或文件夹；多个路径用逗号隔开。',
        'Asks for a file or a folder; several paths are joined by commas.',
      ),
      inputs: [
        radio('open_type', t('选择什么', 'What to ask for'), {
          file: t('文件', 'a file'),
          folder: t('文件夹', 'a folder'),
        }),
        optional('box_title_file', WINDOW_TITLE, {
          default: t('选择文件', 'Choose a file'),
          when: ['open_type', 'file'],
        }),
        optional('box_title_folder', WINDOW_TITLE, {
          default: t('选择文件夹', 'Choose a folder'),
          when: ['open_type', 'folder'],
        }),
        question('select_title', t('请选择', 'Please choose')),
        select(
          'file_type',
          t('文件类型', 'File type'),
          {
            '*': t('所有文件', 'All files'),
            '.xls,.xlsx': 'Excel',
            '.doc,.docx': 'Word',
            '.txt': t('文本文件', 'Text files'),
          },
          { when: ['open_type', 'file'] },
        ),
        toggle('multiple_choice', t('允许多选', 'Allow several'), false, { when: ['open_type', 'file'] }),
        path('default_path', t('起始文件夹', 'Start in'), 'folder', { required: false }),
        preview,
      ],
      outputs: [result('chosen_path', t('所选路径', 'Chosen path'), 'PATH')],
    }),
    atom('Dialog.custom_box', t('自定义对话框', 'Show a form'), {
      icon: 'atom-dialog',
      row: t(
        '显示表单 @{box_title}，填写的内容保存到 @{form}',
        'Show the form @{box_title}; keep its answers as @{form}',
      ),
      help: t(
        '拖动控件设计一张表单，一次询问多项内容。result_button 是 confirm 或 cancel。',
        'Design a form by dragging controls, to ask several things at once. Its result_button is confirm or cancel.',
      ),
      inputs: [
        title(t('请填写', 'Please fill in')),
        control('MODALBUTTON', 'design_interface', t('设计对话框', 'Design the form')),
      ],
      outputs: [result('form', t('填写的内容', 'Answers'), 'DialogResult')],
    }),
  ],
}
