import { h } from 'vue'
import '@/foundation/page/key-guard'
import { mountPage } from '@/ui/frame/mount-page'
import { createQuestionForm } from './question-form'
import UserFormWindow from './UserFormWindow.vue'

const query = new URLSearchParams(location.search)
// The main window passes the parameters of the form behind the `#` of the URL. If the engine itself opens the
// window, the query of the URL contains them.
const option = new URLSearchParams(location.hash.slice(1)).get('option') ?? query.get('option')
const question = JSON.parse(option || '{}')
const reply = JSON.parse(query.get('reply') || '{}')

const isUnheard = query.get('unheard') === '1'
const isUnasked = query.get('unasked') === '1'
await mountPage(() =>
  h(UserFormWindow, { option: createQuestionForm(question), reply, isUnheard, isUnasked }),
)
