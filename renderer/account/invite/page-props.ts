import type { LoginFormProps } from '../auth/auth-flow'

/** The settings that a website can pass to the sign-in page. */
export type LoginPageProps = Pick<LoginFormProps, 'platform' | 'baseUrl' | 'edition' | 'authType'>

export interface InvitePageProps extends LoginPageProps {
  /** The address of the page where users can download the desktop client. */
  downloadUrl?: string
}
