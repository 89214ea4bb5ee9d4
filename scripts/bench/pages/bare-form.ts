import { Button, Checkbox, Form, FormItem, Input, InputPassword } from 'ant-design-vue'
import { mountPage } from '@/ui/frame/mount-page'
import { h } from 'vue'

/** An otherwise empty page with the fields of the sign-in form, directly from Ant Design Vue. */
await mountPage(() =>
  h(Form, { layout: 'vertical' }, () => [
    h(FormItem, { name: 'phone' }, () => h(Input)),
    h(FormItem, { name: 'password' }, () => h(InputPassword)),
    h(FormItem, { name: 'remember' }, () => h(Checkbox)),
    h(FormItem, { name: 'agreement' }, () => h(Checkbox)),
    h(Button, { type: 'primary' }, () => 'Login'),
  ]),
)
