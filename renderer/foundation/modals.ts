import { inject, markRaw, provide, shallowReactive, type Component, type InjectionKey } from 'vue'

/**
 * The modals that can be opened by name, each with its properties and the answer of its promise. The room
 * that owns a modal adds it here by declaration merging, so that rooms below may open it without knowing it.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Modals {}

export type ModalName = keyof Modals & string
type Props<N extends ModalName> = Modals[N] extends { props: infer P extends object }
  ? P
  : Record<string, never>
type Answer<N extends ModalName> = Modals[N] extends { answer: infer A } ? A : void

export interface OpenedModal {
  id: number
  name: ModalName
  component: Component
  /** Entries named `on…` are the component's listeners, as everywhere in Vue. */
  props: object
  visible: boolean
  answered: Promise<unknown>
  /** Takes the modal off the screen and answers its promise; it stays mounted for its closing transition. */
  close: (answer?: unknown) => void
  /** Unmounts it; for the component's `afterClose`. */
  remove: () => void
}

const components = new Map<string, Component>()
const opened = shallowReactive<OpenedModal[]>([])
let lastId = 0

/** Takes a component that loads on its first use, too. */
export function registerModal(name: ModalName, component: Component): void {
  components.set(name, markRaw(component))
}

function visibleModal(name: ModalName): OpenedModal | undefined {
  return opened.find((modal) => modal.name === name && modal.visible)
}

/**
 * Opens a modal above all that are open; answers when it is closed, with nothing when it was dismissed. One
 * that is open already, after a double click for instance, is not opened twice.
 */
export function openModal<N extends ModalName>(name: N, props: Props<N>): Promise<Answer<N> | undefined> {
  const component = components.get(name)
  if (!component) throw new Error(`No modal is registered under ${name}`)
  const modal = visibleModal(name) ?? addModal(name, component, props)
  return modal.answered as Promise<Answer<N> | undefined>
}

function addModal(name: ModalName, component: Component, props: object): OpenedModal {
  let answer: (value: unknown) => void
  const modal: OpenedModal = shallowReactive({
    id: ++lastId,
    name,
    component,
    props,
    visible: true,
    answered: new Promise<unknown>((resolve) => (answer = resolve)),
    close(value) {
      modal.visible = false
      answer(value)
    },
    remove() {
      modal.close()
      const index = opened.indexOf(modal)
      if (index >= 0) opened.splice(index, 1)
    },
  })
  opened.push(modal)
  return modal
}

/** Dismisses a modal from outside, if it is open. */
export function closeModal(name: ModalName): void {
  visibleModal(name)?.close()
}

/** For the one place in each page where modals are drawn. */
export function useOpenedModals(): readonly OpenedModal[] {
  return opened
}

const modalKey: InjectionKey<OpenedModal> = Symbol('modal')

export function provideModal(modal: OpenedModal): void {
  provide(modalKey, modal)
}

/** The handle of the modal that the calling component is, or stands in. */
export function useModal(): OpenedModal {
  const modal = inject(modalKey)
  if (!modal) throw new Error('useModal works inside an opened modal only')
  return modal
}
