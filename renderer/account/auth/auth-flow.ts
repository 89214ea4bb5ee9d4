import { useTimeoutFn } from '@vueuse/core'
import { isPlainObject } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { quiet } from '@/api/request'
import { createLatestRequestCheck } from '@/foundation/helpers/latest-request-check'
import { ignoreReportedFailure, ReportedError } from '@/foundation/page/failures'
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
   * The type of client that is reported to the account service: `client` or `admin`. By default, the type
   * depends on `baseUrl`.
   */
  platform?: string
  /** The base URL of the account service. */
  baseUrl?: string
  /**
   * Changes when the engine has started again. The form then checks again whether a session exists. Text that
   * the user has typed stays.
   */
  engineCount?: number
  inviteInfo?: InviteInfo | null
  /** `saas` or `enterprise`. The available forms depend on this value and on `authType`. */
  edition?: string
  /**
   * With `uap`, the user signs in with a phone number. With `casdoor`, the user signs in with a login name.
   */
  authType?: string
  /** Whether the user is signed in automatically if the last session still exists. */
  autoLogin?: boolean
  showOffline?: boolean
  /**
   * Whether the parent component is switching to offline mode. The parent does this after the event
   * `offline`.
   */
  enteringOffline?: boolean
}

export interface LoginFormEvents {
  /**
   * Emitted when the user has signed in and entered a workspace. The id of the workspace has been stored by
   * then.
   */
  finish: []
  /** Emitted when the user chooses offline mode. */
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

/** The operation whose requests are in progress. `IDLE` if there is none. */
export type AuthRunning =
  'IDLE' | LoginType | 'REGISTER' | 'FORGOT_PASSWORD' | 'SET_PASSWORD' | 'MODIFY_PASSWORD' | 'ENTER_TENANT'

/** Time between two checks for an existing session, if the console hasn't responded to the first one. */
const SESSION_CHECK_INTERVAL_MS = 5000

/**
 * Returns whether the account service has rejected a request. A missing response or an error page of a proxy
 * doesn't count, because it contains no information about the session.
 */
const isRefusal = (failure: unknown) => isPlainObject(failure) && Boolean(failure.code)
const isDenial = (failure: unknown) => isPlainObject(failure) && RELOGIN_CODES.includes(String(failure.code))

/**
 * Controls the sign-in until the user has entered a workspace: the active screen, and the requests to the
 * account service.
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
  /** Identifies the account after the user has proved their identity, until the user enters a workspace. */
  let tempToken = ''
  const newAction = createLatestRequestCheck()
  /**
   * Returns false as soon as the user has started another action. Responses to the requests of the earlier
   * action are then ignored.
   */
  let isNewest = newAction()
  /**
   * True after the event `finish`. The parent is then leaving the page, and no operation may start any more.
   */
  let finished = false
  /**
   * The last request to enter a workspace. The service processes this request even if the user has gone back
   * in the meantime. So the next request waits until this one has ended. Otherwise, the session could end up
   * in the wrong workspace.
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
   * Resolves to the response to a request. If the user starts another action in the meantime, the promise
   * never settles, so the code that awaits the response doesn't continue.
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
   * Runs an operation. If the operation fails, the failure is logged. The HTTP client has already shown the
   * reason to the user.
   */
  async function runAndLog(operation: () => Promise<void>, failureText?: TextKey): Promise<void> {
    try {
      await operation()
    } catch (failure) {
      console.error(...(failureText ? [t(failureText)] : []), failure)
      ignoreReportedFailure(failure)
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

  /** Called when the user starts something else. The responses to pending requests are then ignored. */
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
   * Checks the verification code that was sent to the user's phone. After that, the user can set a new
   * password.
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
    // If the browser can't store the encryption key, the password isn't remembered, but the user can still
    // sign in.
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

  /** Signs in with the remembered account and password, and then lets the user choose the workspace. */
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

  /** Continues the last session in its last workspace, if both still exist. */
  async function checkAutoLogin(options?: RequestOptions): Promise<void> {
    if (!(await answerOf(getLoginStatus(options)))) return
    // A repeated check runs in the background. If the user has started to type in the meantime, don't open
    // another page.
    if (options && isTouched) return
    const sessionTenants = await answerOf(getTenantList(undefined, options))
    const tenantId = sessionTenants.find(({ id }) => id === getTenantId())?.id
    if (!tenantId) return
    if (sessionTenants.length === 1) return finish()
    // The service doesn't say in which workspace the session is. After a switch without a response, this may
    // be another one than the stored one. So always switch to the stored workspace.
    const enter = () =>
      requestTenantSwitch({ tenantId }, quiet).catch((failure) => {
        // The service also rejects the switch if the session is already in this workspace. In this case,
        // continue.
        if (isRefusal(failure) && !isDenial(failure)) return
        if (!options && failure instanceof ReportedError) void message.error(failure.message)
        throw failure
      })
    await moveSession(tenantId, enter)
  }

  /**
   * Whether the user has clicked or typed anything. The user can then sign in, so no further check for a
   * session is necessary.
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
      ignoreReportedFailure(failure)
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
