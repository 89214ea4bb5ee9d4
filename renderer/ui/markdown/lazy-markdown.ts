/*
 * Loads the Markdown view only when it is first rendered.
 */
import { defineAsyncComponent } from 'vue'

export const MarkdownView = defineAsyncComponent(() => import('./MarkdownView.vue'))
