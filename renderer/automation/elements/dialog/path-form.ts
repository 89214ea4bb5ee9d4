import type { EditMode, ElementData, MatchType } from '@common/picker-protocol'
import { omit } from 'es-toolkit'
import { webPathOf } from '../../picking/element-data'
import {
  attrsToWebElement,
  elementPathFromEngine,
  pathDirsToEngineNodes,
  webElementToAttrs,
  webPathDirsToEngine,
  type AttrFormItem,
  type ElementPathDir,
} from '../../picking/element-path'
import { snapshotsForEngine, snapshotsForStorage, type Draft } from '../snapshots'

/** All that the user can change about how an element is found. */
export interface PathForm {
  editModes: EditMode[]
  editMode: EditMode
  /** Of a web element only. */
  matchTypes?: MatchType[]
  locators: AttrFormItem[]
  steps: ElementPathDir[]
}

export function pathFormOf(data: ElementData): PathForm {
  const path = webPathOf(data)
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

export function similarCountOf(data: ElementData): number {
  if (data.type === 'uia' && data.picker_type === 'SIMILAR') return data.similar_count ?? 0
  return webPathOf(data)?.similarCount ?? 0
}

/** The element's data with the path as it was edited. What only describes this pick isn't stored. */
export function editedData(
  draft: Draft<ElementData>,
  form: PathForm,
  use: 'engine' | 'storage',
): ElementData {
  const { data } = draft
  const webPath = webPathOf(data)
  if (webPath) {
    const path = {
      ...webPath,
      ...attrsToWebElement(form.locators),
      pathDirs: webPathDirsToEngine(form.steps),
      checkType: form.editMode,
      matchTypes: form.matchTypes,
    }
    if (use === 'engine') return { ...data, path }
    return { ...omit(data, ['img']), path: omit(path, ['similarCount', 'rect']) }
  }
  const isSimilar = data.picker_type === 'SIMILAR'
  return {
    ...(isSimilar ? omit(data, ['similar_count']) : data),
    path: Array.isArray(data.path) ? pathDirsToEngineNodes(form.steps) : data.path,
    img: use === 'engine' && !isSimilar ? snapshotsForEngine(draft) : snapshotsForStorage(draft),
  }
}
