import type { GlobalVariable } from '@/api/console/globals'
import { inject, provide, ref, type InjectionKey, type Ref } from 'vue'

const editedKey: InjectionKey<Ref<GlobalVariable | undefined>> = Symbol('editedVariable')

/**
 * Stores the global variable that the user is editing in the right panel. So the typed values are kept while
 * the panel shows another tab.
 */
export const provideEditedVariable = (): void => provide(editedKey, ref())

export const useEditedVariable = (): Ref<GlobalVariable | undefined> => inject(editedKey, () => ref(), true)
