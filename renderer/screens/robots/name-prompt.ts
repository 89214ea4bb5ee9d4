import { t } from '@/foundation/i18n/i18n'
import { namePrompt, type NamePromptOptions } from '@/ui'

type RobotNameQuestion = Pick<NamePromptOptions, 'title' | 'record' | 'label' | 'name' | 'rules' | 'save'>

/**
 * Asks the user for the name of a robot or reusable component. Spaces at the beginning or end of the name are
 * kept, because the server checks and stores the name exactly as typed.
 */
export const askForRobotName = (question: RobotNameQuestion): Promise<string | undefined> =>
  namePrompt.open({
    ...question,
    emptyText: t('common.enterPlaceholder', { name: question.label }),
    keyboard: false,
    keepSpaces: true,
  })
