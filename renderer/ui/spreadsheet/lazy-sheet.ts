import { defineAsyncComponent } from 'vue'

/**
 * The spreadsheet component. It uses the large library Univer, which is only loaded when a page displays the
 * first spreadsheet.
 */
export const LazySheet = defineAsyncComponent(() => import('./Sheet.vue'))
