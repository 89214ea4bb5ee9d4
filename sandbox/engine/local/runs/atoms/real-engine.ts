import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable } from '../interpreter/step'

export function throwRealEngineRequired(): never {
  throw new Failure(
    t('沙箱引擎无法执行此步骤，需要真实引擎', 'The sandbox cannot do this step: it takes the real engine'),
  )
}

/**
 * Actions that begin a block, such as a loop, but that only the real engine can execute. The sandbox engine
 * refuses to execute them, but has to know them to find the end of their blocks.
 */
export const realEngineBlocks: AtomTable = {
  'Window.exist': { test: throwRealEngineRequired },
  'CV.is_image_exist': { test: throwRealEngineRequired },
  'Excel.loop_excel_content': { rounds: throwRealEngineRequired },
}
