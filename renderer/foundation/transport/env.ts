import { escapeRegExp } from 'es-toolkit'
import { isBase64Image } from '../helpers/data-urls'
import type { ApiResponse, RequestOptions } from './envelope'
import { t } from '../i18n/i18n'
import { message } from '../page/feedback'
import { openSignInPage } from '../page/exits'
import { getLocalServerPort } from './local-server-port'

/**
 * The origin of this page. All pages of the client have the same origin, so the addresses of new windows are
 * built with it.
 */
export const baseUrl = window.location.origin

/** Returns the address of the engine's local server, with the port that the engine has reported. */
export function getBaseUrl(): string {
  return `http://localhost:${getLocalServerPort()}`
}

/**
 * Returns the address to which the client sends requests for the remote server, which stores accounts and
 * robots. This is an address of the engine's local server, which forwards the requests.
 */
export function getApiBaseUrl(): string {
  return `${getBaseUrl()}/api`
}

/**
 * Returns the address of an image. `path` is either a path on the engine's local server, or a data URL that
 * contains the image itself. A data URL is returned unchanged.
 */
export function toAbsoluteUrl(path: string): string {
  return isBase64Image(path) ? path : getBaseUrl() + path
}

/**
 * Corrects the addresses of uploaded images in stored HTML. These addresses contain the port that the engine
 * had on the author's computer, which differs from the current port.
 */
export function replacePortInImageAddresses(html: string): string {
  return html.replace(/(?<=src=")http:\/\/localhost:\d+(?=\/api\/resource\/file\/download\?)/g, getBaseUrl())
}

/**
 * Whether this page belongs to the main window. Only the main window opens the sign-in page. All other
 * windows stay as they are, because their unsaved content would be lost.
 */
const isMainWindow = () => /\/((index|boot)\.html)?$/.test(location.pathname)

/**
 * Opens the sign-in page because the session has expired. The sign-in page gets the result code of the
 * server, so that it can tell the user the reason.
 */
export function reLogin({ config, data }: { config: RequestOptions; data: ApiResponse }): void {
  // With the option `toast: false`, the HTTP client hasn't displayed an error message. But the user has to
  // know why the sign-in page opens, so display the message here.
  if (config.toast === false) void message.error(data.message || data.msg || t('auth.sessionEnded'))
  if (isMainWindow()) {
    void openSignInPage(`/boot.html?code=${encodeURIComponent(data.code || data.ret || '')}`)
  }
}

/**
 * Returns a parameter from the address of the page, or from another address. Returns an empty string if the
 * address doesn't contain the parameter.
 */
export function getUrlParam(name: string, url = window.location.href): string {
  const value = new RegExp(`[?&]${escapeRegExp(name)}=([^&#]*)`, 'i').exec(url)?.[1]
  return decodeURIComponent(value ?? '')
}

export function getCookie(name: string): string {
  const cookie = document.cookie.split('; ').find((entry) => entry.startsWith(`${name}=`))
  return unescape(cookie?.slice(name.length + 1) ?? '')
}
