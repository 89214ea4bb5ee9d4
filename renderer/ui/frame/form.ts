import { useSurroundingModal } from '@/foundation/page/modals'
import { Form as KitForm } from 'ant-design-vue'
import { getCurrentInstance, type SetupContext } from 'vue'
import { guardTypedFields } from './typed-fields'

type KitProps = Parameters<NonNullable<typeof KitForm.setup>>[0]

interface Props extends KitProps {
  /**
   * The fields that are to be looked after, where the model is something else. False keeps the form out: what has been
   * sent by itself, and secrets that are no passwords.
   */
  typed?: object | false
}

function guardFields(props: Props): void {
  if (useSurroundingModal()?.record === undefined || props.typed === false) return
  const instance = getCurrentInstance()
  const find = (root: unknown, selector: string) =>
    root instanceof Element ? root.querySelector(selector) : null
  guardTypedFields({
    fields: () => props.typed || props.model,
    name() {
      const root: unknown = instance?.proxy?.$el
      const dialog = root instanceof Element ? root.closest('.ant-modal, .ant-drawer') : null
      return find(dialog, '.ant-modal-title, .ant-drawer-title')?.textContent ?? ''
    },
    // One that can show its text is no password field while it does.
    isSecret: () => find(instance?.proxy?.$el, '.ant-input-password, [type=password]') !== null,
  })
}

/** The kit's form. What is typed into it in a dialog or drawer that sends is looked after by itself. */
export const Form = Object.assign({}, KitForm, {
  props: { ...KitForm.props, typed: { type: [Object, Boolean], default: undefined } },
  setup(props: Props, context: SetupContext) {
    guardFields(props)
    return KitForm.setup?.(props, context)
  },
})
