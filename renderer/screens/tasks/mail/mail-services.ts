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
 * Converts the name of a mail service to the name that mail triggers use, such as "qqEmail" to "qq". Stored
 * triggers already contain the second name, which is returned unchanged.
 */
export const getTriggerMailService = (serviceOrFlag = '') =>
  TRIGGER_NAMES.find((names) => names.includes(serviceOrFlag))?.[1]

export const getMailAddressPattern = (service: string): RegExp =>
  ADDRESS_PATTERNS[service] ?? /^\S+@\S+\.\S+$/
