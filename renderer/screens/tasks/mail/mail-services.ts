export const CUSTOM_SERVICE = 'customEmail'

/** Those that the user may choose. */
export const MAIL_SERVICES = ['163Email', '126Email', 'qqEmail', CUSTOM_SERVICE] as const

const FLAGS = Object.entries({
  '163Email': '163',
  '126Email': '126',
  qqEmail: 'qq',
  [CUSTOM_SERVICE]: 'advance',
  tavrixEmail: 'tavrix',
})

const ADDRESS_FORMS: Record<string, RegExp> = {
  '163Email': /^[\w-]+@163\.com$/,
  '126Email': /^[\w-]+@126\.com$/,
  qqEmail: /^[\w-]+@qq\.com$/,
  [CUSTOM_SERVICE]: /^[\w-]+(\.[\w-]+)*@[\w-]+(\.[\w-]+)+$/,
}

/** How a trigger names the service of an account. A stored task has that name already. */
export const mailFlagOf = (serviceOrFlag = '') => FLAGS.find((names) => names.includes(serviceOrFlag))?.[1]

export const addressFormOf = (service: string) => ADDRESS_FORMS[service] ?? /^\S+@\S+\.\S+$/
