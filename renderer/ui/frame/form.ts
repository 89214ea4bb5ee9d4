import { useSurroundingModal } from '@/foundation/page/modals'
import { Form as AntForm } from 'ant-design-vue'
import { getCurrentInstance, type SetupContext } from 'vue'
import { protectTypedFields } from './typed-fields'

type AntFormProps = Parameters<NonNullable<typeof AntForm.setup>>[0]

interface Props extends AntFormProps {
  /**
   * The object that contains the typed values, by default `model`. Before these values are lost, the user is
   * asked whether to discard them. Use false for values that are saved immediately. Also use false for a
   * secret that isn't in a password field, because it could otherwise be written to the session storage.
   */
  typed?: object | false
}

function protectTypedValues(props: Props): void {
  if (useSurroundingModal()?.record === undefined || props.typed === false) return
  const instance = getCurrentInstance()
  const find = (root: unknown, selector: string) =>
    root instanceof Element ? root.querySelector(selector) : null
  protectTypedFields({
    fields: () => props.typed || props.model,
    name() {
      const root: unknown = instance?.proxy?.$el
      const dialog = root instanceof Element ? root.closest('.ant-modal, .ant-drawer') : null
      return find(dialog, '.ant-modal-title, .ant-drawer-title')?.textContent ?? ''
    },
    // While a password is visible, its field has the type `text`. So search for the class of password fields,
    // too.
    isSecret: () => find(instance?.proxy?.$el, '.ant-input-password, [type=password]') !== null,
  })
}

/**
 * The form of Ant Design Vue with one addition: in a dialog or drawer that saves the form, the user is asked
 * before typed values are lost.
 */
export const Form = Object.assign({}, AntForm, {
  props: { ...AntForm.props, typed: { type: [Object, Boolean], default: undefined } },
  setup(props: Props, context: SetupContext) {
    protectTypedValues(props)
    return AntForm.setup?.(props, context)
  },
})
