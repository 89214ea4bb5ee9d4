import { parseJson } from '@/foundation/helpers/parse-json'
import { t } from '@/foundation/i18n/i18n'
import { onPageEvent } from '@/foundation/page/event-bus'
import { message } from '@/foundation/page/feedback'
import { useModal } from '@/foundation/page/modals'
import { holdScreen } from '@/foundation/page/navigation'
import { askToQuit } from '@/foundation/page/quit-question'
import { windowManager } from '@/foundation/platform/platform'
import { storage } from '@/foundation/platform/storage'
import { whenever } from '@vueuse/core'
import { cloneDeep, isEqual, isPlainObject, pickBy } from 'es-toolkit'
import { computed, onScopeDispose, shallowRef, toRaw, type ComputedRef } from 'vue'
import { getTenantId } from './auth/stored-tenant'
import { useUserStore } from './user-store'

type Form = { name: string } | { title: string }

const nameOf = (form: Form) => ('name' in form ? form.name : form.title)

/**
 * Looks after what is typed into a long form that is sent only as a whole: the client doesn't quit over it without a
 * question, and what was typed when the session ran out waits in this window until the same account opens the form
 * again. Tells whether anything was typed.
 */
export function useTypedForm(id: string, form: () => Form | undefined): ComputedRef<boolean> {
  const user = useUserStore()
  const modal = useModal()
  const stored = shallowRef<Record<string, unknown>>()

  const typed = computed(() => {
    const { value: before } = stored
    // What was sent or given up is still there while the form leaves the screen.
    return before && modal.visible
      ? pickBy({ ...form() }, (value, field) => !isEqual(value, before[field]))
      : {}
  })
  const isTyped = computed(() => Object.keys(typed.value).length > 0)

  function key(): string {
    const { loginName, phone } = user.currentUserInfo ?? {}
    return `typed ${JSON.stringify([loginName, phone, getTenantId(), id])}`
  }

  function keep(): void {
    if (!isTyped.value || !user.currentUserInfo) return
    try {
      storage.set(key(), JSON.stringify(typed.value), 'sessionStorage')
    } catch (error) {
      console.warn('The storage is full', error)
    }
  }

  function putBack(loaded: Form): void {
    stored.value = cloneDeep(toRaw(loaded))
    const kept = parseJson(storage.get(key(), 'sessionStorage'))
    if (!isPlainObject(kept)) return
    storage.remove(key(), 'sessionStorage')
    Object.assign(loaded, kept)
    void message.success(t('flowModel.putBack', { name: nameOf(loaded) }))
  }

  whenever(form, putBack, { immediate: true, once: true })
  onPageEvent('signingInAgain', keep)
  onScopeDispose(windowManager.onLeaveRequest(async () => !isTyped.value || askToQuit()))
  // The mouse's back button would take away the screen that the form answers to.
  holdScreen(() => isTyped.value)
  return isTyped
}
