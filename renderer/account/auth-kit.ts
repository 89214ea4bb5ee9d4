// What the pages take from the account kit, through `AuthKit`.
export { logout, userInfo } from './auth/account-api'
export { default as LoginForm } from './auth/LoginForm.vue'
export { default as PageLayout } from './layout/PageLayout.vue'
export { default as TenantDropdown } from './tenant/TenantDropdown.vue'
