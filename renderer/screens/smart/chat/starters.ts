import { isEqual } from 'es-toolkit'
import type { SmartType } from '@/api/console/smart'
import { language, t, type TextKey } from '@/foundation/i18n/i18n'
import {
  descriptionNode,
  documentOf,
  elementNode,
  elementRef,
  parseElementPrompt,
  textNode,
  type PromptDocument,
} from '../prompt/prompt-document'

export interface Starter {
  key: SmartType
  icon: string
  label: TextKey
  description: TextKey
  /** A question with gaps to fill in. */
  template(): PromptDocument
}

const gap = (label: TextKey, hint: TextKey) => [textNode(t(label)), descriptionNode(t(hint))]

/** Chinese needs no blanks between the pieces. */
const sentenceOf = (pieces: PromptDocument[]) =>
  documentOf(language.value === 'zh-CN' ? pieces : pieces.flatMap((piece) => [textNode(' '), piece]).slice(1))

export const starters: Starter[] = [
  {
    key: 'web_auto',
    icon: 'globe',
    label: 'smartComponent.webAutomation',
    description: 'smartComponent.webAutomationDesc',
    template: () =>
      sentenceOf([
        textNode(t('smartComponent.template.at')),
        elementNode(elementRef({ name: t('smartComponent.template.elementName') })),
        ...gap('smartComponent.template.completeIn', 'smartComponent.template.visibleElementAutomation'),
      ]),
  },
  {
    key: 'data_process',
    icon: 'sheet',
    label: 'smartComponent.dataProcessing',
    description: 'smartComponent.dataProcessingDesc',
    template: () =>
      sentenceOf([
        ...gap('smartComponent.template.requirement', 'smartComponent.template.requirementDesc'),
        ...gap('smartComponent.template.example', 'smartComponent.template.exampleDesc'),
        ...gap('smartComponent.template.input', 'smartComponent.template.param'),
        ...gap('smartComponent.template.output', 'smartComponent.template.param'),
      ]),
  },
]

/** Nobody has written anything into it yet. */
export const isTemplate = (prompt: PromptDocument) =>
  starters.some(({ template }) => isEqual(parseElementPrompt(template()), parseElementPrompt(prompt)))
