import { t } from '@/foundation/i18n/i18n'
import { namePrompt, type NameQuestion } from '@/ui'

type RobotNameQuestion = Pick<NameQuestion, 'title' | 'record' | 'label' | 'name' | 'rules' | 'save'>

/** Asks for the name of a robot or component. The service checks and keeps it exactly as it was typed. */
export const askForRobotName = (question: RobotNameQuestion) =>
  namePrompt.open({
    ...question,
    emptyText: t('common.enterPlaceholder', { name: question.label }),
    keyboard: false,
    asTyped: true,
  })
