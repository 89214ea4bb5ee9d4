import { escapeRegExp } from 'es-toolkit'
import { isBase64Image } from '../helpers/data-urls'
import type { ApiResponse, RequestOptions } from './envelope'
import { t } from '../i18n/i18n'
import { message } from '../page/feedback'
import { goToSignIn } from '../page/ways-out'
import { servicePort } from './service-port'

/** The page's own origin; the addresses of sub-windows are built on it. */
export const baseUrl = window.location.origin

/** Where the engine's service listens, by the port that it has reported. */
export function getBaseUrl(): string {
  return `http://localhost:${servicePort()}`
}

/** Where the console's service is reached, through the engine. */
export function getApiBaseUrl(): string {
  return `${getBaseUrl()}/api`
}

/** The address of a picture that is either a path on the service or its own data. */
export function toAbsoluteUrl(path: string): string {
  return isBase64Image(path) ? path : getBaseUrl() + path
}

/** Stored HTML names its uploaded images by the port that the engine had for the author at that time. */
export function withCurrentImageAddresses(html: string): string {
  return html.replace(/(?<=src=")http:\/\/localhost:\d+(?=\/api\/resource\/file\/download\?)/g, getBaseUrl())
}

/** The sign-in belongs into the main window. Any other one would lose there what it holds, such as a scraped table. */
const isSubWindow = () =>
  /\/(batch|record|recordmenu|smartcompickmenu|logwin|userform|multichat)\.html$/.test(location.pathname)

/** Sends the page to the sign-in, which learns from the code that the last one has run out. */
export function reLogin({ config, data }: { config: RequestOptions; data: ApiResponse }): void {
  // Otherwise the HTTP client has shown the message.
  if (config.toast === false) void message.error(data.message || data.msg || t('auth.sessionEnded'))
  if (isSubWindow()) return
  void goToSignIn(`/boot.html?code=${encodeURIComponent(data.code || data.ret || '')}`)
}

/** The value of a parameter of the page's address, or of another; empty when absent. */
export function getUrlParam(name: string, url = window.location.href): string {
  const value = new RegExp(`[?&]${escapeRegExp(name)}=([^&#]*)`, 'i').exec(url)?.[1]
  return decodeURIComponent(value ?? '')
}

export function getCookie(name: string): string {
  const cookie = document.cookie.split('; ').find((entry) => entry.startsWith(`${name}=`))
  return unescape(cookie?.slice(name.length + 1) ?? '')
}
