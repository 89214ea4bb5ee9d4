/*
 * Turns a fixed tree of actions with two levels into the entries of the recorder menu, and
 * disables those that don't work for the current kind of element.
 */
import { h } from 'vue'
import {
  getRecordActionLabel,
  recordActionMeta,
  winRecordAtomMap,
  type RecordAction,
} from '@/automation/picking/record-actions'
import { RIcon, type ItemType } from '@/ui'

/**
 * The first action of each row is the entry in the menu, and the others form its submenu. The type
 * demands at least one action, so no row can be without an entry.
 */
const tree: [RecordAction, ...RecordAction[]][] = [
  ['get-element-info', 'get-element-text', 'get-element-code', 'get-element-link', 'get-element-attr'],
  ['input'],
  ['mouse-move'],
  ['click', 'click-left', 'click-left-right', 'click-right'],
  ['wait-element', 'wait-element-show', 'wait-element-hide'],
  ['snapshot'],
]

export function menuItems(isWeb: boolean): ItemType[] {
  // For a desktop program, an entry stays enabled if `winRecordAtomMap` contains its own action or
  // one from its submenu. Otherwise a usable action could sit below a disabled entry. For a web
  // page, nothing is disabled.
  const itemOf = (key: RecordAction, children: RecordAction[] = []): ItemType => ({
    key,
    label: getRecordActionLabel(key),
    icon: () => h(RIcon, { name: recordActionMeta[key].icon, size: '16' }),
    disabled: !isWeb && ![key, ...children].some((action) => winRecordAtomMap[action]),
    ...(children.length > 0 && { children: children.map((child) => itemOf(child)) }),
  })
  return tree.map(([key, ...children]) => itemOf(key, children))
}
