import { useSurroundingModal } from '@/foundation/page/modals'
import { Form as AntForm } from 'ant-design-vue'
import { getCurrentInstance, type SetupContext } from 'vue'
import { protectTypedFields } from './typed-fields'

type AntFormProps = Parameters<NonNullable<typeof AntForm.setup>>[0]

interface Props extends AntFormProps {
  /**
   * The object whose changes count as unsaved work. By default, this is `model`. With false, the form never
   * has unsaved work. Use false for values that are sent at once, and for secrets outside password fields.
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
    // A password field that shows its text has the type `text`, so look for the class as well.
    isSecret: () => find(instance?.proxy?.$el, '.ant-input-password, [type=password]') !== null,
  })
}

/**
 * The form of Ant Design Vue. In a dialog or drawer that sends its content, this form also protects typed
 * values from being lost.
 */
export const Form = Object.assign({}, AntForm, {
  props: { ...AntForm.props, typed: { type: [Object, Boolean], default: undefined } },
  setup(props: Props, context: SetupContext) {
    protectTypedValues(props)
    return AntForm.setup?.(props, context)
  },
})
