import { isEqual } from 'es-toolkit'
import { inject, provide, shallowReactive, type Component, type InjectionKey } from 'vue'
import { createDeferred } from '../helpers/promises'
import { refreshModal } from './refresh-modal'

/**
 * What a dialog edits: the id of an existing record, such as a robot, or `new` with a description of the
 * record that the dialog will create. If the session expires, the typed values are stored, and restored when
 * the user opens the dialog for the same record again. Null means that the typed values must not be stored.
 */
export type EditedRecord = string | { new: string } | null

export interface OpenedModal<Answer = unknown> {
  id: number
  /**
   * Identifies the kind of modal, such as the dialog that renames a robot. This text doesn't change when the
   * page is reloaded.
   */
  kind: string
  /** The Vue component that displays the modal. Undefined until its code has been loaded. */
  component?: Component
  /**
   * The properties of the Vue component. As usual in Vue, properties whose names begin with `on` are event
   * listeners.
   */
  props: object
  visible: boolean
  /**
   * Whether the modal is waiting for the response to a request. During this time, the user can't close the
   * modal, because the request can't be cancelled any more.
   */
  isSending: boolean
  /**
   * Says what the modal edits. Only set if the modal saves all its fields with one request. Values that the
   * user types into such a modal count as unsaved work until this request has succeeded.
   */
  record?: EditedRecord
  /** Returns whether the modal contains values that the user has typed, but not saved. */
  hasUnsavedInput(): boolean
  result: Promise<Answer | undefined>
  /**
   * Hides the modal and resolves `result`. The Vue component is only unmounted after the closing animation.
   */
  close(answer?: Answer): void
  /** Unmounts the Vue component of the modal. Called when the closing animation has ended. */
  remove(): void
  /**
   * Called when the Vue component of the modal has been mounted. From then on, `close` waits for the closing
   * animation before the component is unmounted.
   */
  markMounted(): void
}

interface ModalHandle<Props, Answer> {
  /**
   * Opens the modal. Resolves to its result when the user has finished, or to undefined if the user has
   * closed the modal without a result. If the modal is already open with equal properties, for instance after
   * a double click, it isn't opened a second time.
   */
  open(props: Props): Promise<Answer | undefined>
  /** Closes the modal if it is open. The result is undefined, as if the user had closed the modal. */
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
 * Compares the properties of two modals, except for event listeners: these are new functions each time a
 * modal is opened, so they would never be equal.
 */
const haveEqualData = (firstProps: object, secondProps: object) => {
  const data = (props: object) => Object.entries(props).filter(([, value]) => typeof value !== 'function')
  return isEqual(Object.fromEntries(data(firstProps)), Object.fromEntries(data(secondProps)))
}

/** Defines a modal. The code of its Vue component is loaded when the modal is opened for the first time. */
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

/**
 * Returns all open modals. Only needed by the Vue component that displays them. Every page contains this
 * component once.
 */
export function getOpenModals(): readonly OpenedModal[] {
  return openModals
}

const modalKey: InjectionKey<OpenedModal> = Symbol('modal')

export function provideModalToChildren(modal: OpenedModal): void {
  provide(modalKey, modal)
}

/**
 * Returns the modal that contains the calling Vue component, or undefined if the component isn't inside a
 * modal.
 */
export const useSurroundingModal = (): OpenedModal | undefined => inject(modalKey, undefined)

/**
 * Returns the modal that contains the calling Vue component. Throws an error if the component isn't inside a
 * modal.
 */
export function useModal<Answer = void>(): Omit<OpenedModal<Answer>, 'result'> {
  const modal = useSurroundingModal()
  if (!modal) throw new Error('useModal works inside an opened modal only')
  return modal
}
