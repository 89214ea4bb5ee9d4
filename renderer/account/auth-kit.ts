import { logout, userInfo } from '@/api/console/accounts'
import LoginForm from './auth/LoginForm.vue'
import Invite from './invite/Invite.vue'
import InvitePage from './invite/InvitePage.vue'
import LoginPage from './invite/LoginPage.vue'
import PageLayout from './layout/PageLayout.vue'
import TenantDropdown from './tenant/TenantDropdown.vue'

/**
 * All account screens and functions in one object, for web pages outside the client. The windows of the
 * client import only the components that they need.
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
