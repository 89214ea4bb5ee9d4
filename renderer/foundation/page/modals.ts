import { isEqual } from 'es-toolkit'
import { inject, provide, shallowReactive, type Component, type InjectionKey } from 'vue'
import { createDeferred } from '../helpers/promises'
import { refreshModal } from './refresh-modal'

/**
 * What a dialog that sends is about, so that what was typed comes back there and nowhere else: a record, by its id, or
 * something `new`, where the dialog proposes what nobody has stored. Null where it belongs to what is unsaved itself.
 */
export type RecordName = string | { new: string } | null

export interface OpenedModal<Answer = unknown> {
  id: number
  /** Tells its kind from all others, also after the page was loaded anew. */
  kind: string
  /** Missing while its script is loaded. */
  component?: Component
  /** Entries named `on…` are the component's listeners, as everywhere in Vue. */
  props: object
  visible: boolean
  /** The user can't dismiss it meanwhile: what has been sent can't be called back, and the opener must learn of it. */
  isSending: boolean
  /** Of one that sends: what is typed into it is sent as a whole, and unsaved until then. */
  record?: RecordName
  /** Whether anything unsaved was typed. */
  isTyped(): boolean
  answered: Promise<Answer | undefined>
  /** Takes the modal off the screen and answers its promise; it stays mounted for its closing transition. */
  close(answer?: Answer): void
  /** Unmounts it; for the component's `afterClose`. */
  remove(): void
  /** From now on there is something on the screen, whose leaving must be waited for. */
  markDrawn(): void
}

interface ModalHandle<Props, Answer> {
  /**
   * Opens the modal above all that are open; answers when it is closed, with nothing when it was dismissed.
   * An equal request, after a double click for instance, joins the one that is open.
   */
  open(props: Props): Promise<Answer | undefined>
  /** Dismisses it from outside, if it is open. */
  close(): void
}

const opened = shallowReactive<OpenedModal[]>([])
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
    isTyped: () => false,
    answered: promise,
    close(answer) {
      modal.visible = false
      resolve(answer)
      if (!isDrawn) modal.remove()
    },
    remove() {
      modal.visible = false
      resolve(undefined)
      const index = opened.indexOf(modal)
      if (index >= 0) opened.splice(index, 1)
    },
    markDrawn: () => void (isDrawn = true),
  })
  opened.push(modal)
  return modal
}

/** Listeners are made anew for each request, and say nothing about what is asked. */
const asksTheSame = (one: object, other: object) => {
  const data = (props: object) => Object.entries(props).filter(([, value]) => typeof value !== 'function')
  return isEqual(Object.fromEntries(data(one)), Object.fromEntries(data(other)))
}

/** The handle of a modal whose component is loaded at its first use. */
export function defineModal<Props extends object | void = void, Answer = void>(
  load: () => Promise<{ default: Component }>,
): ModalHandle<Props, Answer> {
  let own: OpenedModal<Answer>[] = []

  function show(props: object): OpenedModal<Answer> {
    const modal = addModal<Answer>(String(load), props)
    own = [...own.filter(({ visible }) => visible), modal]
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
      const asked = props ?? {}
      return (own.find((modal) => modal.visible && asksTheSame(modal.props, asked)) ?? show(asked)).answered
    },
    close: () => own.forEach((modal) => modal.close()),
  }
}

/** For the one place in each page where modals are drawn. */
export function useOpenedModals(): readonly OpenedModal[] {
  return opened
}

const modalKey: InjectionKey<OpenedModal> = Symbol('modal')

export function provideModal(modal: OpenedModal): void {
  provide(modalKey, modal)
}

/** The modal that the calling component stands in, if it does. */
export const useSurroundingModal = () => inject(modalKey, undefined)

/** The modal that the calling component is, or stands in. */
export function useModal<Answer = void>(): Omit<OpenedModal<Answer>, 'answered'> {
  const modal = useSurroundingModal()
  if (!modal) throw new Error('useModal works inside an opened modal only')
  return modal
}
