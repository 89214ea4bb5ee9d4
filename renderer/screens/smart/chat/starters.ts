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
  /** Creates a question with gaps that the user fills in. */
  template(): PromptDocument
}

const createGap = (label: TextKey, hint: TextKey) => [textNode(t(label)), descriptionNode(t(hint))]

/** Joins the parts of a question, with spaces between them. Chinese text has no spaces. */
const joinParts = (parts: PromptDocument[]) =>
  documentOf(language.value === 'zh-CN' ? parts : parts.flatMap((part) => [textNode(' '), part]).slice(1))

export const starters: Starter[] = [
  {
    key: 'web_auto',
    icon: 'globe',
    label: 'smartComponent.webAutomation',
    description: 'smartComponent.webAutomationDesc',
    template: () =>
      joinParts([
        textNode(t('smartComponent.template.at')),
        elementNode(elementRef({ name: t('smartComponent.template.elementName') })),
        ...createGap(
          'smartComponent.template.completeIn',
          'smartComponent.template.visibleElementAutomation',
        ),
      ]),
  },
  {
    key: 'data_process',
    icon: 'sheet',
    label: 'smartComponent.dataProcessing',
    description: 'smartComponent.dataProcessingDesc',
    template: () =>
      joinParts([
        ...createGap('smartComponent.template.requirement', 'smartComponent.template.requirementDesc'),
        ...createGap('smartComponent.template.example', 'smartComponent.template.exampleDesc'),
        ...createGap('smartComponent.template.input', 'smartComponent.template.param'),
        ...createGap('smartComponent.template.output', 'smartComponent.template.param'),
      ]),
  },
]

/** Returns whether a prompt is an unchanged template, so the user hasn't written anything yet. */
export const isTemplate = (prompt: PromptDocument) =>
  starters.some(({ template }) => isEqual(parseElementPrompt(template()), parseElementPrompt(prompt)))
