import { closeModal, openModal, registerModal, useModal } from '@/foundation/page/modals'
import { Drawer, Modal } from 'ant-design-vue'
import { expect, it, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h, onUnmounted } from 'vue'
import ConfigProvider from './ConfigProvider.vue'
import { useDialogBinding, useDrawerBinding } from './modal-binding'

declare module '@/foundation/page/modals' {
  interface Modals {
    testDrawer: { props: { robot: string; onSaved: (name: string) => void }; answer: string }
    testDialog: { props: { question: string } }
  }
}

const drawerUnmounted = vi.fn()

registerModal('testDrawer', {
  props: { robot: String },
  emits: ['saved'],
  setup(props, { emit }) {
    const modal = useModal()
    const binding = useDrawerBinding()
    onUnmounted(drawerUnmounted)
    const save = () => {
      emit('saved', props.robot)
      modal.close('answer')
    }
    return () => h(Drawer, binding, () => h('button', { onClick: save }, `Save ${props.robot}`))
  },
})
registerModal('testDialog', {
  props: { question: String },
  setup(props) {
    const binding = useDialogBinding()
    return () => h(Modal, binding, () => props.question)
  },
})

/** With the real transitions, since their end is when a modal is removed. */
const page = { slots: { default: () => h('button', 'Page') }, global: { stubs: { transition: false } } }

it('draws modals above one another, answers when one is closed, and removes it once it has gone', async () => {
  const screen = render(ConfigProvider, page)
  const opener = screen.getByRole('button', { name: 'Page' })
  opener.element().focus()
  const onSaved = vi.fn()
  const drawer = openModal('testDrawer', { robot: 'Invoices', onSaved })
  const save = screen.getByRole('button', { name: 'Save Invoices' })
  await expect.element(save).toBeVisible()
  expect(openModal('testDrawer', { robot: 'Invoices', onSaved })).toBe(drawer)

  const dialog = openModal('testDialog', { question: 'Really?' })
  const question = screen.getByText('Really?')
  await expect.element(question).toBeVisible()
  await vi.waitFor(() => {
    const { x, y } = question.element().getBoundingClientRect()
    expect(document.elementFromPoint(x + 2, y + 2)).toBe(question.element())
  })

  await screen.getByRole('button', { name: 'Cancel' }).click()
  expect(await dialog).toBeUndefined()
  await expect.element(question).not.toBeInTheDocument()

  await save.click()
  expect(await drawer).toBe('answer')
  expect(onSaved).toHaveBeenCalledExactlyOnceWith('Invoices')
  expect(drawerUnmounted).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(drawerUnmounted).toHaveBeenCalledOnce())
  await expect.element(opener).toHaveFocus()
})

it('closes a modal from outside and opens it anew', async () => {
  const screen = render(ConfigProvider, page)
  const first = openModal('testDialog', { question: 'First?' })
  await expect.element(screen.getByText('First?')).toBeVisible()
  closeModal('testDialog')
  expect(await first).toBeUndefined()

  void openModal('testDialog', { question: 'Second?' })
  await expect.element(screen.getByText('Second?')).toBeVisible()
  await expect.element(screen.getByText('First?')).not.toBeInTheDocument()
  closeModal('testDialog')
})
