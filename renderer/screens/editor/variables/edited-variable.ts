import type { GlobalVariable } from '@/api/console/globals'
import { inject, provide, ref, type InjectionKey, type Ref } from 'vue'

const editedKey: InjectionKey<Ref<GlobalVariable | undefined>> = Symbol('editedVariable')

/** The variable that is being edited outlives its table, which gives way to the form of an atom. */
export const provideEditedVariable = () => provide(editedKey, ref())

export const useEditedVariable = () => inject(editedKey, () => ref(), true)
