import { defineAsyncComponent } from 'vue'

// Few pages display formatted text, so the editor's library is loaded only when it is needed.
export const RichTextEditor = defineAsyncComponent(() => import('./RichTextEditor.vue'))
export const RichTextPreview = defineAsyncComponent(() => import('./RichTextPreview.vue'))
