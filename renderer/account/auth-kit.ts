import { logout, userInfo } from '@/api/console/accounts'
import LoginForm from './auth/LoginForm.vue'
import Invite from './invite/Invite.vue'
import InvitePage from './invite/InvitePage.vue'
import LoginPage from './invite/LoginPage.vue'
import PageLayout from './layout/PageLayout.vue'
import TenantDropdown from './tenant/TenantDropdown.vue'

/** For host pages that show the accounts' screens. The client's own windows load only the ones they show. */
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
