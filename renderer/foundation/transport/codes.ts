type Codes = readonly (string | number | undefined)[]

/**
 * Result codes in the responses of the server. Their type matters: the string "401" opens the sign-in page,
 * but the number 401 does not.
 */
export const SUCCESS_CODES: Codes = ['200', '000000', 200, '0000']
export const REJECT_CODES: Codes = ['500', '5001', '1001']
export const RELOGIN_CODES: Codes = ['302', '4001', '401', '403', '900005', '900001']
