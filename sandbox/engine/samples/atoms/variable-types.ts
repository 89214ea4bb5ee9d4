/*
 * Lists the types of variables, with their labels, sample values and the Python expressions that
 * are offered for them. The keys of `names` define `TypeKey`, so the helpers `use` and `type`
 * reject an unknown type when compiling and take the label from the same place.
 */
import { type Bilingual, t } from '../../base/language'
import type { VariableType } from '../../console/design/atom-catalogue'

const names = {
  Any: t('任意类型', 'Any'),
  Str: t('文本', 'Text'),
  Int: t('整数', 'Whole number'),
  Float: t('数字', 'Number'),
  Bool: t('是或否', 'Yes or no'),
  List: t('列表', 'List'),
  Dict: t('字典', 'Dictionary'),
  Date: t('日期时间', 'Date and time'),
  PATH: t('文件路径', 'File path'),
  DIRPATH: t('文件夹路径', 'Folder path'),
  URL: t('网址', 'Web address'),
  Password: t('密码', 'Password'),
  Browser: t('网页', 'Web page'),
  ExcelObj: t('Excel 工作簿', 'Excel workbook'),
  DocxObj: t('Word 文档', 'Word document'),
  WebPick: t('网页元素', 'Web element'),
  WinPick: t('桌面元素', 'Desktop element'),
  IMGPick: t('图像', 'Image'),
  DialogResult: t('对话框结果', 'Form answers'),
}
type TypeKey = keyof typeof names

const SELF = '@{self:self}'
/**
 * `useSrc` is Python source in which `@{self:self}` marks the place of the variable. `resType`
 * describes the result of the expression, not the variable it is applied to.
 */
const use = (key: string, funcDesc: Bilingual, resType: TypeKey, useSrc: string) => ({
  key,
  funcDesc,
  resType,
  resDesc: names[resType],
  useSrc,
})
const length = use('length', t('长度', 'Length'), 'Int', `len(${SELF})`)
const item = use('item', t('第@{position:int}项', 'Item @{position:int}'), 'Any', `${SELF}[@(position:int)]`)
/**
 * The quotes belong to the expression, so the name is entered without them: `refund` gives
 * `['refund']` after the variable.
 */
const entry = use(
  'entry',
  t('名为@{name:str}的值', 'Value named @{name:str}'),
  'Any',
  `${SELF}['@(name:str)']`,
)
const textUses = [
  length,
  use('strip', t('去掉两端空格', 'Without outer spaces'), 'Str', `${SELF}.strip()`),
  use('upper', t('转为大写', 'In capitals'), 'Str', `${SELF}.upper()`),
  use('lower', t('转为小写', 'In small letters'), 'Str', `${SELF}.lower()`),
]

/**
 * Without `funcList`, a type offers no expressions.
 */
const type = (key: TypeKey, channel: string, template?: string, funcList: VariableType['funcList'] = []) => ({
  key,
  desc: names[key],
  channel,
  template,
  funcList,
})
/**
 * `main` is what admits a type for the parameters of a robot. `DialogResult` has an empty channel
 * and so gets neither of the two.
 */
const EVERYWHERE = 'global,main'

export const variableTypes: VariableType[] = [
  type('Any', EVERYWHERE, undefined, [length, item, entry]),
  type('Str', EVERYWHERE, 'A-1001', textUses),
  type('Int', EVERYWHERE, '12'),
  type('Float', EVERYWHERE, '12.5'),
  type('Bool', EVERYWHERE, 'True'),
  type('List', EVERYWHERE, '["A", "B"]', [
    length,
    item,
    use('last', t('最后一项', 'Last item'), 'Any', `${SELF}[-1]`),
  ]),
  type('Dict', EVERYWHERE, '{"A": 1}', [length, entry]),
  type('Date', EVERYWHERE, '2026-01-31 09:30:00'),
  type('PATH', EVERYWHERE),
  type('DIRPATH', EVERYWHERE),
  type('URL', EVERYWHERE),
  type('Password', EVERYWHERE),
  // The parameters of a robot can't have these types, because users couldn't enter such values before they
  // run the robot.
  ...(['Browser', 'ExcelObj', 'DocxObj', 'WebPick', 'WinPick', 'IMGPick'] as const).map((key) =>
    type(key, 'global'),
  ),
  type('DialogResult', ''),
]
