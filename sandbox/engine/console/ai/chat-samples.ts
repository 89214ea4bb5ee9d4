import { t } from '../../base/language'
import { SAMPLE_NOTE, type CreateSampleAnswer } from './sample-answer'

const DRAFT = [
  { key: 'Common.print', alias: t('记下开始', 'Note the start') },
  { key: 'Common.wait', alias: t('稍等片刻', 'Wait a moment') },
]

const TEXT = t(
  '适合交给应用的工作通常有这些特点：\n\n1. **经常重复**，每次的步骤都一样\n2. **规则清楚**，不需要临场判断\n3. 用到的数据已经在表格、网页或文件里',
  'Work that suits a robot is usually:\n\n1. **Repeated often**, with the same steps each time\n2. **Clear in its rules**, with nothing to judge on the spot\n3. Done on data that is in a sheet, a page or a file already',
)

/**
 * Returns a sample answer of the language model. If the first message has the role "system", the model is
 * asked to propose actions for a flow, so the answer is a list of actions. Otherwise, it's a text.
 */
export const createChatAnswer: CreateSampleAnswer = (question, language) => {
  const isDraft = question.records('messages')[0]?.optionalText('role') === 'system'
  const atoms = DRAFT.map(({ key, alias }) => ({ key, alias: alias[language] }))
  const sample = isDraft ? `\`\`\`json\n${JSON.stringify(atoms, null, 2)}\n\`\`\`` : TEXT[language]
  return `${SAMPLE_NOTE[language]}\n\n${sample}`
}
