import type { GlobalVariable } from '@/api/console/globals'
import { inject, provide, ref, type InjectionKey, type Ref } from 'vue'

const editedKey: InjectionKey<Ref<GlobalVariable | undefined>> = Symbol('editedVariable')

/**
 * Called by the right panel. The panel then keeps the global variable that the user is editing, so that the
 * typed values aren't lost when the user opens another tab of the panel.
 */
export const provideEditedVariable = (): void => provide(editedKey, ref())

export const useEditedVariable = (): Ref<GlobalVariable | undefined> => inject(editedKey, () => ref(), true)
