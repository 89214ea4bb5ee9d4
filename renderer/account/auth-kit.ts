import { logout, userInfo } from '@/api/console/accounts'
import LoginForm from './auth/LoginForm.vue'
import Invite from './invite/Invite.vue'
import InvitePage from './invite/InvitePage.vue'
import LoginPage from './invite/LoginPage.vue'
import PageLayout from './layout/PageLayout.vue'
import TenantDropdown from './tenant/TenantDropdown.vue'

/**
 * The sign-in and invitation pages in one object, for websites that display them outside the desktop client.
 * The client itself imports only the components that it needs.
 */
export const AuthKit = {
  PageLayout,
  LoginForm,
  LoginPage,
  TenantDropdown,
  InvitePage,
  Invite,
  logout,
  userInfo,
}
