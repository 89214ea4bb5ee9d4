/*
 * Describes the parameter tab as a computed config and creates the state that the tab shares with
 * its buttons. `useConfigParamsState` calls `provide`, so it must run in the setup of a component
 * above both.
 */
import { computed, defineAsyncComponent, provide } from 'vue'
import { useProcessStore } from '@/automation/project/document/process-store'
import { t } from '@/foundation/i18n/i18n'
import { parameterTabStateKey, createParameterTabState } from './config-params-state'
import ParameterControls from './ParameterControls.vue'

const Manager = defineAsyncComponent(() => import('./Manager.vue'))

/** Returns the tab of the bottom panel that lists the parameters of the open flow. */
export function useConfigParamsState() {
  const process = useProcessStore()
  provide(parameterTabStateKey, createParameterTabState())

  const config = computed(() => {
    // Only the main process of a component gets the attribute text and icon. The key and both
    // components stay the same in either case.
    const areAttributes = process.isComponent && process.activeProcess?.isMain
    return {
      key: 'config-params',
      text: t(areAttributes ? 'components.componentAttribute' : 'configParameters'),
      icon: areAttributes ? 'bottom-menu-component-attribute-manage' : 'bottom-menu-config-param-manage',
      component: Manager,
      rightExtra: ParameterControls,
    }
  })
  return { config }
}
