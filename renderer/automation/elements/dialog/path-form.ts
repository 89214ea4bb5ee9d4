import type { EditMode, ElementData, MatchType } from '@common/picker-protocol'
import { omit } from 'es-toolkit'
import { getWebPath } from '../../picking/element-data'
import {
  attrsToWebElement,
  elementPathFromEngine,
  pathDirsToEngineNodes,
  webElementToAttrs,
  webPathDirsToEngine,
  type AttrFormItem,
  type ElementPathDir,
} from '../../picking/element-path'
import { toEngineSnapshots, toStoredSnapshots, type Draft } from '../snapshots'

/** The settings with which the user defines how robots find an element on the screen. */
export interface PathForm {
  editModes: EditMode[]
  editMode: EditMode
  /**
   * Additional conditions for finding an element of a web page. Undefined for elements of desktop programs.
   */
  matchTypes?: MatchType[]
  locators: AttrFormItem[]
  steps: ElementPathDir[]
}

export function createElementPathForm(data: ElementData): PathForm {
  const path = getWebPath(data)
  const steps = elementPathFromEngine(data.type, data.path)
  if (!path) return { editModes: ['visualization'], editMode: 'visualization', locators: [], steps }
  return {
    editModes: path.shadowRoot ? ['customization'] : ['visualization', 'customization'],
    editMode: path.shadowRoot ? 'customization' : path.checkType || 'visualization',
    matchTypes: path.matchTypes ?? [],
    locators: webElementToAttrs(path),
    steps,
  }
}

export function getSimilarElementCount(data: ElementData): number {
  if (data.type === 'uia' && data.picker_type === 'SIMILAR') return data.similar_count ?? 0
  return getWebPath(data)?.similarCount ?? 0
}

/**
 * Returns the data of an element after the user has edited its path. With the target `storage`, details that
 * can change at any time are left out, such as the position on the screen.
 */
export function applyPathForm(
  draft: Draft<ElementData>,
  form: PathForm,
  target: 'engine' | 'storage',
): ElementData {
  const { data } = draft
  const webPath = getWebPath(data)
  if (webPath) {
    const path = {
      ...webPath,
      ...attrsToWebElement(form.locators),
      pathDirs: webPathDirsToEngine(form.steps),
      checkType: form.editMode,
      matchTypes: form.matchTypes,
    }
    if (target === 'engine') return { ...data, path }
    return { ...omit(data, ['img']), path: omit(path, ['similarCount', 'rect']) }
  }
  const isSimilar = data.picker_type === 'SIMILAR'
  return {
    ...(isSimilar ? omit(data, ['similar_count']) : data),
    path: Array.isArray(data.path) ? pathDirsToEngineNodes(form.steps) : data.path,
    img: target === 'engine' && !isSimilar ? toEngineSnapshots(draft) : toStoredSnapshots(draft),
  }
}
