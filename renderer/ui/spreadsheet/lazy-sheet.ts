import { defineAsyncComponent } from 'vue'

/** The spreadsheet widget; its engine is loaded when a page first shows one. */
export const LazySheet = defineAsyncComponent(() => import('./Sheet.vue'))
