import { isEqual } from 'es-toolkit'
import type { SmartType } from '@/api/console/smart'
import { language, t, type TextKey } from '@/foundation/i18n/i18n'
import {
  descriptionNode,
  createPromptDocument,
  elementNode,
  createElementRef,
  parseElementPrompt,
  textNode,
  type PromptDocument,
} from '../prompt/prompt-document'

export interface QuestionTemplate {
  key: SmartType
  icon: string
  label: TextKey
  description: TextKey
  /** Creates a question to the language model, with gaps that the user fills in. */
  createPrompt(): PromptDocument
}

const createGap = (label: TextKey, hint: TextKey) => [textNode(t(label)), descriptionNode(t(hint))]

/** Joins the parts of a question, with spaces between them. Chinese text has no spaces. */
const joinParts = (parts: PromptDocument[]) =>
  createPromptDocument(
    language.value === 'zh-CN' ? parts : parts.flatMap((part) => [textNode(' '), part]).slice(1),
  )

export const questionTemplates: QuestionTemplate[] = [
  {
    key: 'web_auto',
    icon: 'globe',
    label: 'smartComponent.webAutomation',
    description: 'smartComponent.webAutomationDesc',
    createPrompt: () =>
      joinParts([
        textNode(t('smartComponent.template.at')),
        elementNode(createElementRef({ name: t('smartComponent.template.elementName') })),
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
    createPrompt: () =>
      joinParts([
        ...createGap('smartComponent.template.requirement', 'smartComponent.template.requirementDesc'),
        ...createGap('smartComponent.template.example', 'smartComponent.template.exampleDesc'),
        ...createGap('smartComponent.template.input', 'smartComponent.template.param'),
        ...createGap('smartComponent.template.output', 'smartComponent.template.param'),
      ]),
  },
]

/**
 * Returns whether a question is still an unchanged template, which means that the user hasn't written
 * anything yet.
 */
export const isUnchangedTemplate = (prompt: PromptDocument) =>
  questionTemplates.some(({ createPrompt }) =>
    isEqual(parseElementPrompt(createPrompt()), parseElementPrompt(prompt)),
  )
