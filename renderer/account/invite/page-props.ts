import type { LoginFormProps } from '../auth/auth-flow'

/** The properties that a web page can set for the sign-in form. */
export type LoginPageProps = Pick<LoginFormProps, 'platform' | 'baseUrl' | 'edition' | 'authType'>

export interface InvitePageProps extends LoginPageProps {
  /** The address of the page where users can download the desktop client. */
  downloadUrl?: string
}
