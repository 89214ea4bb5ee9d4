import { defineAsyncComponent } from 'vue'

/**
 * The spreadsheet component. Univer, the large library that it uses, is only loaded when a page displays the
 * first spreadsheet.
 */
export const LazySheet = defineAsyncComponent(() => import('./Sheet.vue'))
