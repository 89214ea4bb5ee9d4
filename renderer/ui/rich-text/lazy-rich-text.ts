import { defineAsyncComponent } from 'vue'

// Few pages show formatted text; those load what it needs when they first do.
export const RichTextEditor = defineAsyncComponent(() => import('./RichTextEditor.vue'))
export const RichTextPreview = defineAsyncComponent(() => import('./RichTextPreview.vue'))
