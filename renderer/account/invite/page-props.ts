import type { LoginFormProps } from '../auth/auth-flow'

/** What a host page tells the sign-in form. */
export type LoginPageProps = Pick<LoginFormProps, 'platform' | 'baseUrl' | 'edition' | 'authType'>

export interface InvitePageProps extends LoginPageProps {
  /** The page from which the desktop client is to be had. */
  downloadUrl?: string
}
