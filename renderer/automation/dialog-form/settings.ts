import type { ValueItem } from '@/api/console/atoms'
import { generateUuid } from '@/foundation/helpers/ids'
import { t, translate } from '@/foundation/i18n/i18n'
import { passwordLength, type DialogOption, type DialogSetting } from './design'
import { defaultFont, fontFamilyStyles } from './fonts'

// All settings are created by functions, so that each control gets its own objects, with texts in the current
// language.

const piecesSetting = (type: string, title: string, text: string): DialogSetting<ValueItem[]> => ({
  formType: { type },
  title,
  default: text,
  value: [{ type: 'other', value: text }],
  rpa: 'special',
})

const plainSetting = <Value extends string | number | boolean | string[]>(
  type: string,
  title: string,
  value: Value,
): DialogSetting<Value> => ({ formType: { type }, title, default: structuredClone(value), value })

export const createOptionText = (index: number): string => t('atomOptions.optionWithIndex', { index })

export const createOption = (text: string): DialogOption => ({
  rId: generateUuid(),
  value: { rpa: 'special', value: [{ type: 'other', value: text }] },
})

export const labelSetting = (name: string) => ({
  ...piecesSetting('INPUT', t('dialogSetting.label', { name }), name),
  default: 'dialogFormName',
  required: true,
})

export const placeholderSetting = (text: string) => ({
  ...piecesSetting('INPUT', t('dialogSetting.placeholder'), text),
  key: 'placeholder',
  placeholder: t('dialogHint.placeholder'),
})

export const bindSetting = (baseKey: string, number = 1): DialogSetting<ValueItem[]> => ({
  formType: { type: 'INPUT', params: { values: ['string'] } },
  title: t('dialogSetting.bind'),
  key: baseKey,
  value: [{ type: 'str', value: `${baseKey}_${number}` }],
  rpa: 'special',
})

export const requiredConfig = () => ({
  ...plainSetting<boolean>('CHECKBOX', t('dialogSetting.required'), false),
  options: [
    { label: t('yes'), value: true },
    { label: t('no'), value: false },
  ],
  required: false,
})

export const inputDefaultValueConfig = () => ({
  ...piecesSetting('INPUT_VARIABLE', t('dialogSetting.defaultValue'), ''),
  key: 'defaultValue',
  placeholder: t('dialogHint.defaultValue'),
})

export const passwordDefaultValueConfig = () => ({
  ...plainSetting<string>('DEFAULTPASSWORD', t('dialogSetting.defaultValue'), ''),
  key: 'defaultValue',
  placeholder: t('dialogHint.defaultValue'),
  limitLength: [passwordLength.min, passwordLength.max],
})

export const timeFormatConfig = () => ({
  ...plainSetting<string>('SELECT', t('dialogSetting.format'), 'YYYY-MM-DD'),
  key: 'time_format_select',
  options: ['-', '/'].flatMap((mark) => {
    const date = ['YYYY', 'MM', 'DD'].join(mark)
    return [
      { label: t('dialogTimeFormat.date', { mark }), value: date },
      { label: t('dialogTimeFormat.minutes', { mark }), value: `${date} HH:mm` },
      { label: t('dialogTimeFormat.seconds', { mark }), value: `${date} HH:mm:ss` },
    ]
  }),
  required: false,
})

export const defaultTimeConfig = () => ({
  ...plainSetting<string>('DEFAULTDATEPICKER', t('dialogSetting.defaultTime'), ''),
  formType: { type: 'DEFAULTDATEPICKER', params: { format: 'YYYY-MM-DD' } },
  key: 'default_time',
})

export const fileTypeConfig = () => ({
  ...plainSetting<string>('RADIO', t('dialogSetting.selectType'), 'file'),
  key: 'file_type',
  options: (['file', 'folder'] as const).map((value) => ({ label: t(`dialogSetting.${value}`), value })),
})

export const fileFilterConfig = () => ({
  ...plainSetting<string>('SELECT', t('dialogSetting.filter'), '*'),
  key: 'file_filter_select',
  options: [
    { label: t('dialogFileFilter.all'), value: '*' },
    { label: t('dialogFileFilter.excel'), value: '.xls,.xlsx' },
    { label: t('dialogFileFilter.word'), value: '.doc,.docx' },
    { label: t('dialogFileFilter.text'), value: '.txt' },
    { label: t('dialogFileFilter.image'), value: '.png,.jpg,.bmp' },
    { label: t('dialogFileFilter.slides'), value: '.ppt,.pptx' },
    { label: t('dialogFileFilter.archive'), value: '.zip,.rar' },
  ],
})

export const defaultFolderConfig = () => ({
  ...piecesSetting('INPUT_VARIABLE_PYTHON_FILE', t('dialogSetting.defaultPath'), ''),
  formType: { type: 'INPUT_VARIABLE_PYTHON_FILE', params: { file_type: 'folder' } },
  key: 'default_file_path',
})

export const optionsConfig = (): DialogSetting<DialogOption[]> => ({
  formType: { type: 'OPTIONSLIST' },
  key: 'options',
  title: t('dialogSetting.options'),
  default: [],
  value: [createOption(createOptionText(1))],
  required: true,
})

export const defaultSingleOptionConfig = () => ({
  ...plainSetting<string>('SELECT', t('dialogSetting.defaultValue'), ''),
  key: 'default_option_single_select',
  options: [{ label: createOptionText(1), value: generateUuid() }],
  allowReverse: false,
})

export const defaultMultiOptionConfig = (): DialogSetting<string[]> => ({
  ...defaultSingleOptionConfig(),
  formType: { type: 'SELECT', params: { multiple: true } },
  key: 'default_option_multi_select',
  default: [],
  value: [],
})

export const directionConfig = () => ({
  ...plainSetting<string>('RADIO', t('dialogSetting.direction'), 'horizontal'),
  key: 'direction',
  options: (['horizontal', 'vertical'] as const).map((value) => ({
    label: t(`dialogSetting.${value}`),
    value,
  })),
})

export const fontFamilyConfig = () => ({
  ...plainSetting<string>('SELECT', t('dialogSetting.fontFamily'), defaultFont),
  key: 'fontFamily',
  options: Object.entries(fontFamilyStyles).map(([value, { label }]) => ({ label: translate(label), value })),
  required: false,
})

export const fontSizeConfig = () => ({
  ...plainSetting<number>('FONTSIZENUMBER', t('dialogSetting.fontSize'), 12),
  key: 'fontSize',
  min: 12,
  max: 72,
  step: 2,
  required: true,
})

export const fontStyleConfig = () => ({
  ...plainSetting<string[]>('CHECKBOXGROUP', t('dialogSetting.fontStyle'), []),
  key: 'fontStyle',
  options: (['bold', 'italic', 'underline'] as const).map((value) => ({
    label: t(`dialogSetting.${value}`),
    value,
  })),
})

export const textContentConfig = () => ({
  ...piecesSetting('INPUT', t('dialogSetting.textContent'), t('dialogSetting.sampleText')),
  key: 'textContent',
  placeholder: t('dialogHint.textContent'),
  required: true,
})
