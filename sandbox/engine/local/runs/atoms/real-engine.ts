import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable } from '../interpreter/step'

export function refuse(): never {
  throw new Failure(
    t('沙箱引擎无法执行此步骤，需要真实引擎', 'The sandbox cannot do this step: it takes the real engine'),
  )
}

/** Any other atom is refused as well, but these must be known to open a block. */
export const realEngineBlocks: AtomTable = {
  'Window.exist': { test: refuse },
  'CV.is_image_exist': { test: refuse },
  'Excel.loop_excel_content': { rounds: refuse },
}
