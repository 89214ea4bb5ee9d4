import { useTimeoutFn } from '@vueuse/core'
import { isPlainObject } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { quiet } from '@/api/request'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { rethrowUnlessReported, ReportedError } from '@/foundation/page/failures'
import { message } from '@/foundation/page/feedback'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import {
  changePassword,
  getLoginStatus,
  getTenantList,
  getUserHistory,
  loginTenant,
  preAuthenticate,
  registerUser,
  requestTenantSwitch,
  setUserPassword,
  type CodeScene,
  type LoginType,
  type Tenant,
} from '@/api/console/accounts'
import { setAuthBaseUrl } from '@/foundation/transport/auth-http'
import { RELOGIN_CODES } from '@/foundation/transport/codes'
import type { RequestOptions } from '@/foundation/transport/envelope'
import type { AuthFormData } from './form/auth-field'
import type { InviteInfo } from './invite-info'
import { clearRememberedLogin, loadRememberedLogin, saveRememberedLogin } from './remembered-login'
import { getTenantId, saveTenantId } from './stored-tenant'

export interface LoginFormProps {
  /**
   * Tells the server where the user signs in: `client` in the desktop client, `admin` on the website. By
   * default, this is `client` if `baseUrl` is an address on this computer, otherwise `admin`.
   */
  platform?: string
  /** The base URL of the server that manages the accounts. */
  baseUrl?: string
  /**
   * How often the engine has started. After each start, the form checks again whether the user is still
   * signed in. This check doesn't clear the fields of the form.
   */
  engineCount?: number
  inviteInfo?: InviteInfo | null
  /**
   * The edition of the product, `saas` or `enterprise`. Some sign-in and registration forms don't exist in
   * every edition.
   */
  edition?: string
  /** With `uap`, users sign in with a phone number. With `casdoor`, they sign in with a login name. */
  authType?: string
  /** Whether to skip the sign-in form if the user's last session is still valid. */
  autoLogin?: boolean
  showOffline?: boolean
  /**
   * Whether the client is switching to offline mode. In the meantime, the button for offline mode shows a
   * loading icon.
   */
  enteringOffline?: boolean
}

export interface LoginFormEvents {
  /**
   * Emitted when the user has signed in and entered a workspace, and the id of the workspace has been stored.
   */
  finish: []
  /** Emitted when the user chooses offline mode, which needs no account. */
  offline: []
}

type AuthFormMode =
  | 'login'
  | 'register'
  | 'forgotPassword'
  | 'forgotPasswordWithSysUpgrade'
  | 'setPassword'
  | 'setPasswordWithSysUpgrade'
  | 'modifyPassword'
  | 'tenantSelect'

/**
 * The operation that the form is waiting for, such as a sign-in or a registration. `IDLE` if there is none.
 */
export type AuthRunning =
  'IDLE' | LoginType | 'REGISTER' | 'FORGOT_PASSWORD' | 'SET_PASSWORD' | 'MODIFY_PASSWORD' | 'ENTER_TENANT'

/**
 * If the server can't be reached at the start, the client checks again after this time whether the user is
 * still signed in.
 */
const SESSION_CHECK_INTERVAL_MS = 5000

/**
 * Returns whether a request has failed because the server rejected it. Other failures, such as a lost
 * connection, don't tell whether the user is still signed in.
 */
const isRefusal = (failure: unknown) => isPlainObject(failure) && Boolean(failure.code)
const isDenial = (failure: unknown) => isPlainObject(failure) && RELOGIN_CODES.includes(String(failure.code))

/**
 * Manages the sign-in until the user has entered a workspace: decides which form is visible, and sends the
 * requests to the server.
 */
export function useAuthFlow(
  props: Readonly<LoginFormProps>,
  emit: { (event: 'finish'): void; (event: 'offline'): void },
) {
  const currentFormMode = ref<AuthFormMode>('login')
  const preFormMode = ref<AuthFormMode>('login')
  const tenants = shallowRef<Tenant[]>([])
  const running = ref<AuthRunning>('IDLE')
  const cacheFormData = shallowRef<Partial<Record<AuthFormMode, AuthFormData>>>({})
  /**
   * The server returns this token when it has checked the password or the verification code. Until the user
   * has entered a workspace, the token identifies the user in all requests.
   */
  let tempToken = ''
  const newAction = createLatestRequestCheck()
  /**
   * Returns false as soon as the user has started another operation, such as a registration instead of a
   * sign-in. Responses to the earlier requests are then ignored.
   */
  let isNewest = newAction()
  /**
   * True after the event `finish` was emitted. The sign-in page is then being closed, so no other operation
   * may start.
   */
  let finished = false
  /**
   * The last request to enter a workspace. The server processes this request even if the user has already
   * returned to the sign-in form. So the next request to enter a workspace waits for this one. Otherwise, the
   * user could end up in the wrong workspace.
   */
  let lastEntry: Promise<unknown> = Promise.resolve()

  const platform = computed(
    () => props.platform ?? (/localhost|127\.0\.0\.1/.test(props.baseUrl ?? '') ? 'client' : 'admin'),
  )
  watch(
    () => props.baseUrl,
    (url) => {
      if (url) setAuthBaseUrl(url)
    },
    { immediate: true },
  )

  /**
   * Waits for the response to a request. If the user starts another operation first, the returned promise
   * never settles, so the code that awaits it doesn't continue.
   */
  function answerOf<T>(request: Promise<T>): Promise<T> {
    const isAwaited = isNewest
    return new Promise((resolve, reject) => {
      request.then(
        (answer) => isAwaited() && resolve(answer),
        (failure) => isAwaited() && reject(failure),
      )
    })
  }

  /**
   * Runs an operation. If it fails, writes `failureText` and the error to the console. The user doesn't need
   * another message, because the HTTP client has already displayed one.
   */
  async function runAndLog(operation: () => Promise<void>, failureText?: TextKey): Promise<void> {
    try {
      await operation()
    } catch (failure) {
      console.error(...(failureText ? [t(failureText)] : []), failure)
      rethrowUnlessReported(failure)
    }
  }

  async function runOperation(
    value: AuthRunning,
    operation: () => Promise<void>,
    failureText?: TextKey,
  ): Promise<void> {
    if (finished || running.value !== 'IDLE') return
    isNewest = newAction()
    running.value = value
    await runAndLog(operation, failureText).finally(() => {
      if (!finished) running.value = 'IDLE'
    })
  }

  function finish(): void {
    finished = true
    emit('finish')
  }

  /**
   * Called when the user opens another form or chooses offline mode. Responses to requests that are still
   * pending are then ignored.
   */
  function ignorePendingResponses(): void {
    isNewest = newAction()
    running.value = 'IDLE'
  }

  function switchMode(mode: AuthFormMode): void {
    ignorePendingResponses()
    preFormMode.value = currentFormMode.value
    currentFormMode.value = mode
    if (mode === 'login') cacheFormData.value = {}
  }

  async function moveSession(tenantId: string, request: () => Promise<void>): Promise<void> {
    await answerOf(lastEntry)
    const entry = request()
    lastEntry = entry.catch(() => undefined)
    await answerOf(entry)
    saveTenantId(tenantId)
    finish()
  }

  async function enterTenant(tenantId: string): Promise<void> {
    const enter = () => moveSession(tenantId, () => loginTenant({ tenantId, tempToken }))
    await runAndLog(enter, 'components.auth.enterSpaceFailed')
  }

  async function proceedToTenants(autoEnter = true): Promise<void> {
    await runAndLog(async () => {
      tenants.value = await answerOf(getTenantList(tempToken))
      const [first, ...others] = tenants.value
      if (!first) void message.info(t('components.auth.noAvailableSpace'))
      else if (autoEnter && !others.length && first.id) await enterTenant(first.id)
      else switchMode('tenantSelect')
    }, 'components.auth.fetchTenantsFailed')
  }

  /**
   * Lets the server check the verification code that the user has received by phone. If the code is correct,
   * opens the form for a new password.
   */
  async function checkCode({ phone, captcha }: AuthFormData, scene: CodeScene): Promise<void> {
    tempToken = await answerOf(
      preAuthenticate({ phone, captcha, loginType: 'CODE', scene, platform: platform.value }),
    )
    switchMode(currentFormMode.value === 'forgotPassword' ? 'setPassword' : 'setPasswordWithSysUpgrade')
  }

  async function rememberLogin(record: AuthFormData, loginType: LoginType): Promise<void> {
    const { phone, loginName, password, remember } = record
    const account = phone || loginName
    clearRememberedLogin()
    if (loginType !== 'PASSWORD' || !remember || !account || !password) return
    // If the browser can't store the encryption key for the password, the password isn't remembered, but the
    // user can still sign in.
    await saveRememberedLogin(account, password, props.edition, props.authType).catch(console.error)
  }

  function preLogin(record: AuthFormData, loginType: LoginType, autoEnter = true): Promise<void> {
    return runOperation(
      loginType,
      async () => {
        const isPhoneAccount = props.edition === 'saas' && props.authType === 'uap'
        if (isPhoneAccount && (await answerOf(getUserHistory(record.phone)))) {
          if (loginType === 'CODE') return checkCode(record, 'login')
          cacheFormData.value = { forgotPasswordWithSysUpgrade: { phone: record.phone } }
          return switchMode('forgotPasswordWithSysUpgrade')
        }
        await answerOf(rememberLogin(record, loginType))
        const { remember, agreement, ...credentials } = record
        tempToken = await answerOf(
          preAuthenticate({ ...credentials, loginType, scene: 'login', platform: platform.value }),
        )
        await proceedToTenants(autoEnter)
      },
      'components.auth.loginFailed',
    )
  }

  function handleRegister(record: AuthFormData): Promise<void> {
    return runOperation('REGISTER', async () => {
      tempToken = await answerOf(registerUser(record))
      void message.success(t('components.auth.registerSuccess'))
      if (record.password) await proceedToTenants()
      else switchMode('setPassword')
    })
  }

  function handleForgotPassword(record: AuthFormData): Promise<void> {
    return runOperation('FORGOT_PASSWORD', async () => {
      const mode = currentFormMode.value
      await checkCode(record, 'set_password')
      cacheFormData.value = { ...cacheFormData.value, [mode]: record }
    })
  }

  function handleSetPassword({ password, confirmPassword }: AuthFormData): Promise<void> {
    return runOperation('SET_PASSWORD', async () => {
      await answerOf(setUserPassword({ password, confirmPassword, tempToken }))
      void message.success(t('auth.passwordSet'))
      await proceedToTenants()
    })
  }

  function handleModifyPassword(record: AuthFormData): Promise<void> {
    return runOperation('MODIFY_PASSWORD', async () => {
      tempToken = await answerOf(changePassword(record))
      void message.success(t('auth.passwordChanged'))
      await proceedToTenants()
    })
  }

  const handleChooseTenant = (tenantId: string) => runOperation('ENTER_TENANT', () => enterTenant(tenantId))

  /**
   * Signs in with the account and password that are stored on this computer, and then lets the user choose a
   * workspace.
   */
  async function autoPreLogin(): Promise<void> {
    const remembered = await answerOf(loadRememberedLogin())
    if (!remembered) return
    const { account, password } = remembered
    const accountKey = props.authType === 'uap' ? 'phone' : 'loginName'
    await preLogin({ [accountKey]: account, password, remember: true }, 'PASSWORD', false)
  }

  function chooseOffline(): void {
    ignorePendingResponses()
    emit('offline')
  }

  /** Skips the sign-in form if the user's last session is still valid and the last workspace still exists. */
  async function checkAutoLogin(options?: RequestOptions): Promise<void> {
    if (!(await answerOf(getLoginStatus(options)))) return
    // `options` is only set if this check is repeated in the background. If the user has typed something in
    // the sign-in form in the meantime, leave the form open.
    if (options && isTouched) return
    const sessionTenants = await answerOf(getTenantList(undefined, options))
    const tenantId = sessionTenants.find(({ id }) => id === getTenantId())?.id
    if (!tenantId) return
    if (sessionTenants.length === 1) return finish()
    // Always ask the server to switch to the stored workspace. If the server hasn't responded to an earlier
    // switch, the session may be in another workspace.
    const enter = () =>
      requestTenantSwitch({ tenantId }, quiet).catch((failure) => {
        // The server also rejects the switch if the session is already in the requested workspace. This is no
        // error.
        if (isRefusal(failure) && !isDenial(failure)) return
        if (!options && failure instanceof ReportedError) void message.error(failure.message)
        throw failure
      })
    await moveSession(tenantId, enter)
  }

  /**
   * Whether the user has clicked or typed in the form. The user is then signing in, so the client stops
   * checking whether the last session is still valid.
   */
  let isTouched = false
  const checkSessionLater = useTimeoutFn(() => checkSession(quiet), SESSION_CHECK_INTERVAL_MS, {
    immediate: false,
  })

  function checkSession(options?: RequestOptions): void {
    const isAtStart = currentFormMode.value === 'login' && running.value === 'IDLE'
    if (!isAtStart || props.inviteInfo || !props.autoLogin) return
    checkAutoLogin(options).catch((failure) => {
      if (!options) console.error(failure)
      rethrowUnlessReported(failure)
      if (!isTouched && !isDenial(failure)) checkSessionLater.start()
    })
  }
  checkSession()
  watch(
    () => props.engineCount,
    () => checkSession(),
  )

  function noteUserInput(): void {
    isTouched = true
    checkSessionLater.stop()
  }

  return {
    currentFormMode,
    preFormMode,
    tenants,
    running,
    cacheFormData,
    switchMode,
    preLogin,
    handleRegister,
    handleForgotPassword,
    handleSetPassword,
    handleModifyPassword,
    handleChooseTenant,
    autoPreLogin,
    chooseOffline,
    noteUserInput,
  }
}
