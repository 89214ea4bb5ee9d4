export const CUSTOM_SERVICE = 'customEmail'

/** The mail services that the user can choose from. */
export const MAIL_SERVICES = ['163Email', '126Email', 'qqEmail', CUSTOM_SERVICE] as const

const TRIGGER_NAMES = Object.entries({
  '163Email': '163',
  '126Email': '126',
  qqEmail: 'qq',
  [CUSTOM_SERVICE]: 'advance',
  tavrixEmail: 'tavrix',
})

const ADDRESS_PATTERNS: Record<string, RegExp> = {
  '163Email': /^[\w-]+@163\.com$/,
  '126Email': /^[\w-]+@126\.com$/,
  qqEmail: /^[\w-]+@qq\.com$/,
  [CUSTOM_SERVICE]: /^[\w-]+(\.[\w-]+)*@[\w-]+(\.[\w-]+)+$/,
}

/**
 * Returns the name that triggers use for a mail service. Stored tasks already contain this name, so it is
 * accepted as well.
 */
export const getMailFlag = (serviceOrFlag = '') =>
  TRIGGER_NAMES.find((names) => names.includes(serviceOrFlag))?.[1]

export const getAddressPattern = (service: string) => ADDRESS_PATTERNS[service] ?? /^\S+@\S+\.\S+$/
