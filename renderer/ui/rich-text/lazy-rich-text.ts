import { defineAsyncComponent } from 'vue'

// Load the text editor's library only when a page displays formatted text, because few pages do.
export const RichTextEditor = defineAsyncComponent(() => import('./RichTextEditor.vue'))
export const RichTextPreview = defineAsyncComponent(() => import('./RichTextPreview.vue'))
