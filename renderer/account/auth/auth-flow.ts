import { useTimeoutFn } from '@vueuse/core'
import { isPlainObject } from 'es-toolkit'
import { computed, ref, shallowRef, watch } from 'vue'
import { quiet } from '@/api/request'
import { createQuestions } from '@/foundation/helpers/questions'
import { ignoreTold, ToldError } from '@/foundation/page/failures'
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
  /** What the account service is told about the client; derived from `baseUrl` when absent. */
  platform?: string
  /** Where the account service is reached. */
  baseUrl?: string
  /** Changes when another engine leads to the service: what is typed stays, and the session is looked for again. */
  engineCount?: number
  inviteInfo?: InviteInfo | null
  /** `saas` or `enterprise`; together with `authType` it selects the forms. */
  edition?: string
  /** `uap`: the account is a phone number; `casdoor`: a login name. */
  authType?: string
  /** Whether a session that still exists is taken up at once. */
  autoLogin?: boolean
  showOffline?: boolean
  /** True while the host enters offline use after the event `offline`. */
  enteringOffline?: boolean
}

export interface LoginFormEvents {
  /** The user is signed in and has entered a workspace, whose id is stored. */
  finish: []
  /** The user has chosen offline use. */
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

/** The operation whose requests are running. */
export type AuthRunning =
  'IDLE' | LoginType | 'REGISTER' | 'FORGOT_PASSWORD' | 'SET_PASSWORD' | 'MODIFY_PASSWORD' | 'ENTER_TENANT'

/** So often a session is looked for that the console could not tell of. */
const LOOK_AGAIN_MS = 5000

/** Silence, or the error page of a proxy, says nothing about the session. */
const isRefusal = (failure: unknown) => isPlainObject(failure) && Boolean(failure.code)
const isDenial = (failure: unknown) => isPlainObject(failure) && RELOGIN_CODES.includes(String(failure.code))

/** The way from the first screen into a workspace: which screen is shown, and the requests between them. */
export function useAuthFlow(
  props: Readonly<LoginFormProps>,
  emit: { (event: 'finish'): void; (event: 'offline'): void },
) {
  const currentFormMode = ref<AuthFormMode>('login')
  const preFormMode = ref<AuthFormMode>('login')
  const tenants = shallowRef<Tenant[]>([])
  const running = ref<AuthRunning>('IDLE')
  const cacheFormData = shallowRef<Partial<Record<AuthFormMode, AuthFormData>>>({})
  /** Stands for the account that has proved itself, until a workspace is entered. */
  let tempToken = ''
  const newAction = createQuestions()
  /** Of what the user did last. An answer to something older comes too late to change anything. */
  let isNewest = newAction()
  /** The host is leaving the page; nothing may start any more. */
  let finished = false
  /** Moves the session even if the user has gone back meanwhile, so the next request must not overtake it. */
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

  /** Waits for an answer; for good when the user has gone on to something else meanwhile. */
  function answerOf<T>(request: Promise<T>): Promise<T> {
    const isAwaited = isNewest
    return new Promise((resolve, reject) => {
      request.then(
        (answer) => isAwaited() && resolve(answer),
        (failure) => isAwaited() && reject(failure),
      )
    })
  }

  /** Ends an operation that fails. The account client has told the user why. */
  async function attempt(operation: () => Promise<void>, failureText?: TextKey): Promise<void> {
    try {
      await operation()
    } catch (failure) {
      console.error(...(failureText ? [t(failureText)] : []), failure)
      ignoreTold(failure)
    }
  }

  async function runBusy(
    value: AuthRunning,
    operation: () => Promise<void>,
    failureText?: TextKey,
  ): Promise<void> {
    if (finished || running.value !== 'IDLE') return
    isNewest = newAction()
    running.value = value
    await attempt(operation, failureText).finally(() => {
      if (!finished) running.value = 'IDLE'
    })
  }

  function finish(): void {
    finished = true
    emit('finish')
  }

  /** The user goes on to something else; what is running is no longer waited for. */
  function turnAway(): void {
    isNewest = newAction()
    running.value = 'IDLE'
  }

  function switchMode(mode: AuthFormMode): void {
    turnAway()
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
    await attempt(enter, 'components.auth.enterSpaceFailed')
  }

  async function proceedToTenants(autoEnter = true): Promise<void> {
    await attempt(async () => {
      tenants.value = await answerOf(getTenantList(tempToken))
      const [first, ...others] = tenants.value
      if (!first) void message.info(t('components.auth.noAvailableSpace'))
      else if (autoEnter && !others.length && first.id) await enterTenant(first.id)
      else switchMode('tenantSelect')
    }, 'components.auth.fetchTenantsFailed')
  }

  /** Accepts the code as the proof with which a new password may be set. */
  async function proveByCode({ phone, captcha }: AuthFormData, scene: CodeScene): Promise<void> {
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
    // Where the browser keeps no keys the user signs in all the same.
    await saveRememberedLogin(account, password, props.edition, props.authType).catch(console.error)
  }

  function preLogin(record: AuthFormData, loginType: LoginType, autoEnter = true): Promise<void> {
    return runBusy(
      loginType,
      async () => {
        const isPhoneAccount = props.edition === 'saas' && props.authType === 'uap'
        if (isPhoneAccount && (await answerOf(getUserHistory(record.phone)))) {
          if (loginType === 'CODE') return proveByCode(record, 'login')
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
    return runBusy('REGISTER', async () => {
      tempToken = await answerOf(registerUser(record))
      void message.success(t('components.auth.registerSuccess'))
      if (record.password) await proceedToTenants()
      else switchMode('setPassword')
    })
  }

  function handleForgotPassword(record: AuthFormData): Promise<void> {
    return runBusy('FORGOT_PASSWORD', async () => {
      const mode = currentFormMode.value
      await proveByCode(record, 'set_password')
      cacheFormData.value = { ...cacheFormData.value, [mode]: record }
    })
  }

  function handleSetPassword({ password, confirmPassword }: AuthFormData): Promise<void> {
    return runBusy('SET_PASSWORD', async () => {
      await answerOf(setUserPassword({ password, confirmPassword, tempToken }))
      void message.success(t('auth.passwordSet'))
      await proceedToTenants()
    })
  }

  function handleModifyPassword(record: AuthFormData): Promise<void> {
    return runBusy('MODIFY_PASSWORD', async () => {
      tempToken = await answerOf(changePassword(record))
      void message.success(t('auth.passwordChanged'))
      await proceedToTenants()
    })
  }

  const handleChooseTenant = (tenantId: string) => runBusy('ENTER_TENANT', () => enterTenant(tenantId))

  /** Signs in with the remembered login, and lets the user choose the workspace. */
  async function autoPreLogin(): Promise<void> {
    const remembered = await answerOf(loadRememberedLogin())
    if (!remembered) return
    const { account, password } = remembered
    const accountKey = props.authType === 'uap' ? 'phone' : 'loginName'
    await preLogin({ [accountKey]: account, password, remember: true }, 'PASSWORD', false)
  }

  function chooseOffline(): void {
    turnAway()
    emit('offline')
  }

  /** Takes up the session and the workspace of the last time, when both still exist. */
  async function checkAutoLogin(options?: RequestOptions): Promise<void> {
    if (!(await answerOf(getLoginStatus(options)))) return
    // Whoever has begun to type would type on in another page.
    if (options && isTouched) return
    const sessionTenants = await answerOf(getTenantList(undefined, options))
    const tenantId = sessionTenants.find(({ id }) => id === getTenantId())?.id
    if (!tenantId) return
    if (sessionTenants.length === 1) return finish()
    // The service doesn't tell which one the session is in, and a lost answer may have left it in another.
    const enter = () =>
      requestTenantSwitch({ tenantId }, quiet).catch((failure) => {
        // Refused to a session that goes on: it is there already.
        if (isRefusal(failure) && !isDenial(failure)) return
        if (!options && failure instanceof ToldError) void message.error(failure.message)
        throw failure
      })
    await moveSession(tenantId, enter)
  }

  /** Somebody is there who can sign in. */
  let isTouched = false
  const lookLater = useTimeoutFn(() => lookForSession(quiet), LOOK_AGAIN_MS, { immediate: false })

  function lookForSession(options?: RequestOptions): void {
    const isAtStart = currentFormMode.value === 'login' && running.value === 'IDLE'
    if (!isAtStart || props.inviteInfo || !props.autoLogin) return
    checkAutoLogin(options).catch((failure) => {
      if (!options) console.error(failure)
      ignoreTold(failure)
      if (!isTouched && !isDenial(failure)) lookLater.start()
    })
  }
  lookForSession()
  watch(
    () => props.engineCount,
    () => lookForSession(),
  )

  function touch(): void {
    isTouched = true
    lookLater.stop()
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
    touch,
  }
}
