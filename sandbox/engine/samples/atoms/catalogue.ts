/*
 * Joins the atom groups of the sibling files into the one catalogue that the engine offers. The
 * groups keep their order for display and listing, while a map gives access to each atom by its
 * key. A new group has to be added to one of the two lists here; its atoms then reach the map by
 * themselves.
 */
import { t } from '../../base/language'
import type { AtomCatalogue } from '../../console/design/atom-catalogue'
import { dataAtoms } from './data'
import { checkbox, number, radio } from './define'
import { desktopAtoms, screenAtoms } from './desktop'
import { dialogAtoms } from './dialogs'
import { fileAtoms } from './files'
import { blockMarkers, conditionAtoms, flowAtoms, loopAtoms } from './flow-control'
import { formerRunProcess, scriptAtoms } from './scripts'
import { aiAtoms, mailAtoms, sharedAtoms } from './services'
import { dataTableAtoms, excelAtoms } from './tables'
import { variableTypes } from './variable-types'
import { webAtoms } from './web'

const groups = [
  flowAtoms,
  conditionAtoms,
  loopAtoms,
  dataAtoms,
  dataTableAtoms,
  dialogAtoms,
  scriptAtoms,
  fileAtoms,
  webAtoms,
  desktopAtoms,
  screenAtoms,
  excelAtoms,
  mailAtoms,
  aiAtoms,
]
/**
 * Kept apart from the other groups in the catalogue, though their atoms share the same map and
 * therefore need distinct keys.
 */
const extensionGroups = [sharedAtoms]
const offered = [...groups, ...extensionGroups].flatMap(({ atoms }) => atoms)

/**
 * Settings stored once for the whole catalogue instead of in each atom. The number of tries and
 * the interval are tied to the choice `retry` in `__skip_err__`, so these keys have to change
 * together.
 */
const commonFields = [
  checkbox('__res_print__', t('把结果写入日志', 'Write the result to the log')),
  number('__delay_before__', t('执行前等待（秒）', 'Wait before (seconds)'), 0, { required: false }),
  number('__delay_after__', t('执行后等待（秒）', 'Wait after (seconds)'), 0, { required: false }),
  radio('__skip_err__', t('出错时', 'On an error'), {
    exit: t('中止', 'Stop'),
    skip: t('跳过', 'Skip'),
    retry: t('重试', 'Try again'),
  }),
  number('__retry_time__', t('重试次数', 'Further tries'), 3, {
    types: 'Int',
    when: ['__skip_err__', 'retry'],
  }),
  number('__retry_interval__', t('重试间隔（秒）', 'Seconds between tries'), 1, {
    when: ['__skip_err__', 'retry'],
  }),
]

/**
 * The map also takes in the block markers and `formerRunProcess`, which are added to it directly
 * and not through the groups above. If two atoms had the same key, the later one would silently
 * replace the earlier.
 */
export const catalogue: AtomCatalogue = {
  groups,
  extensionGroups,
  atoms: new Map([...offered, ...blockMarkers, formerRunProcess].map((atom) => [atom.key, atom])),
  commonFields,
  types: variableTypes,
}
