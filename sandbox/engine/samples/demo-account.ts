/** The account to try the client with; what `npm start` prints. */
export const demoAccount = { phone: '13800000000', password: 'Quorvix2026' }

/** Somebody to share with. */
export const colleagueAccount = { ...demoAccount, phone: '13800000003' }
