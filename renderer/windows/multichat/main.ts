/*
 * Reads the chat settings from the window's query string and mounts the chat window with them.
 */
import { h } from 'vue'
import '@/foundation/page/key-guard'
import { mountPage } from '@/ui/frame/mount-page'
import { readChatSettings } from './chat-query'
import MultiChatWindow from './MultiChatWindow.vue'

const query = readChatSettings(location.search)
await mountPage(() => h(MultiChatWindow, { query }))
