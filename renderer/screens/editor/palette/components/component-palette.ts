/*
 * Supplies the palette with the group of the user's reusable components, and defines the dialog
 * for managing components, which is imported on demand.
 */
import type { PaletteNode } from '@/api/console/atoms'
import type { EditingComponent } from '@/api/console/components'
import { createComponentKey } from '@/automation/flow/atom-keys'
import { t } from '@/foundation/i18n/i18n'
import { defaultComponentAvatar, defineModal } from '@/ui'

export const componentManageDialog = defineModal<{ robotId: string }>(
  () => import('./ComponentManageDialog.vue'),
)

/**
 * A missing name becomes an empty title, because the palette search needs a string. An empty icon
 * also gets the default one, and the dot appears only if `isLatest` is exactly 0, not if it is
 * missing.
 */
export const createComponentGroup = (components: readonly EditingComponent[]): PaletteNode => ({
  key: 'customComponent',
  title: t('components.customComponent'),
  icon: 'custom-component',
  atomics: components.map(({ componentId, name, icon, isLatest }) => ({
    key: createComponentKey(componentId),
    title: name ?? '',
    icon: icon || defaultComponentAvatar,
    dot: isLatest === 0,
  })),
})
