import { createRouter, createWebHashHistory } from 'vue-router'
import { permissionGuard } from './permission-guard'
import { routes } from './routes'

export const router_default = createRouter({ history: createWebHashHistory(), routes })

router_default.beforeEach(permissionGuard)
