import { h } from 'vue'
import '@/foundation/page/key-guard'
import { windowManager } from '@/foundation/platform/platform'
import { mountPage } from '@/ui/frame/mount-page'
import { askedForm } from './asked-form'
import UserFormWindow from './UserFormWindow.vue'

const query = new URLSearchParams(location.search)
const question = JSON.parse(query.get('option') || '{}')
const reply = JSON.parse(query.get('reply') || '{}')

const workArea = (await windowManager.getScreenWorkArea()) ?? {
  x: 0,
  y: 0,
  width: innerWidth,
  height: innerHeight,
}
await mountPage(() => h(UserFormWindow, { option: askedForm(question), reply, workArea }))
