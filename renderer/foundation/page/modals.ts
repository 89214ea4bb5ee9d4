import { isEqual } from 'es-toolkit'
import { inject, provide, shallowReactive, type Component, type InjectionKey } from 'vue'
import { createDeferred } from '../helpers/promises'
import { refreshModal } from './refresh-modal'

/**
 * Identifies the record that a dialog edits. If the session expires, unsaved input is kept, and only restored
 * in a dialog for the same record. A string is the id of an existing record. `new` describes a record that
 * doesn't exist yet. With null, the input is never kept.
 */
export type EditedRecord = string | { new: string } | null

export interface OpenedModal<Answer = unknown> {
  id: number
  /** Identifies the type of the modal. The value stays the same when the page is reloaded. */
  kind: string
  /** The Vue component of the modal. Undefined until its script has been loaded. */
  component?: Component
  /** The properties of the component. As usual in Vue, properties named `on…` are event listeners. */
  props: object
  visible: boolean
  /**
   * Whether a request of the modal is in progress. The user can't close the modal during that time, because
   * the request can't be cancelled, and the code that opened the modal needs the result.
   */
  isSending: boolean
  /**
   * The record that the modal edits. Only set if the modal saves all input with one request. Until then, the
   * input counts as unsaved.
   */
  record?: EditedRecord
  /** Returns whether the user has typed anything into the modal that isn't saved. */
  hasUnsavedInput(): boolean
  result: Promise<Answer | undefined>
  /**
   * Hides the modal and resolves `answered`. The component stays mounted until its closing transition has
   * ended.
   */
  close(answer?: Answer): void
  /** Unmounts the component. The component calls this itself in its `afterClose` event. */
  remove(): void
  /**
   * Called when the component has been mounted. From then on, `close` waits for the closing transition
   * instead of unmounting the component at once.
   */
  markMounted(): void
}

interface ModalHandle<Props, Answer> {
  /**
   * Opens the modal above all others. Resolves to the result when the modal is closed, or to undefined if the
   * user has dismissed the modal. If the modal is already open with equal properties, for instance after a
   * double click, no second one is opened.
   */
  open(props: Props): Promise<Answer | undefined>
  /** Closes the modal if it is open, as if the user had dismissed it. */
  close(): void
}

const openModals = shallowReactive<OpenedModal[]>([])
let lastId = 0

function addModal<Answer>(kind: string, props: object): OpenedModal<Answer> {
  const { promise, resolve } = createDeferred<Answer | undefined>()
  let isDrawn = false
  const modal: OpenedModal<Answer> = shallowReactive({
    id: ++lastId,
    kind,
    props,
    visible: true,
    isSending: false,
    hasUnsavedInput: () => false,
    result: promise,
    close(answer) {
      modal.visible = false
      resolve(answer)
      if (!isDrawn) modal.remove()
    },
    remove() {
      modal.visible = false
      resolve(undefined)
      const index = openModals.indexOf(modal)
      if (index >= 0) openModals.splice(index, 1)
    },
    markMounted: () => void (isDrawn = true),
  })
  openModals.push(modal)
  return modal
}

/**
 * Compares the properties of two modals without their event listeners, because every call creates new
 * listener functions.
 */
const haveEqualData = (firstProps: object, secondProps: object) => {
  const data = (props: object) => Object.entries(props).filter(([, value]) => typeof value !== 'function')
  return isEqual(Object.fromEntries(data(firstProps)), Object.fromEntries(data(secondProps)))
}

/** Defines a modal. Its component is loaded when the modal is opened for the first time. */
export function defineModal<Props extends object | void = void, Answer = void>(
  load: () => Promise<{ default: Component }>,
): ModalHandle<Props, Answer> {
  let instances: OpenedModal<Answer>[] = []

  function show(props: object): OpenedModal<Answer> {
    const modal = addModal<Answer>(String(load), props)
    instances = [...instances.filter(({ visible }) => visible), modal]
    load().then(
      (module) => (modal.component = module.default),
      (error) => {
        console.error(error)
        modal.remove()
        refreshModal()
      },
    )
    return modal
  }

  return {
    open(props) {
      const requestedProps = props ?? {}
      return (
        instances.find((modal) => modal.visible && haveEqualData(modal.props, requestedProps)) ??
        show(requestedProps)
      ).result
    },
    close: () => instances.forEach((modal) => modal.close()),
  }
}

/** Returns the open modals. Only for the component that renders them, which every page contains once. */
export function getOpenModals(): readonly OpenedModal[] {
  return openModals
}

const modalKey: InjectionKey<OpenedModal> = Symbol('modal')

export function provideModal(modal: OpenedModal): void {
  provide(modalKey, modal)
}

/** Returns the modal that contains the calling component, or undefined if there is none. */
export const useSurroundingModal = () => inject(modalKey, undefined)

/** Returns the modal that contains the calling component. Throws an error if there is none. */
export function useModal<Answer = void>(): Omit<OpenedModal<Answer>, 'result'> {
  const modal = useSurroundingModal()
  if (!modal) throw new Error('useModal works inside an opened modal only')
  return modal
}
