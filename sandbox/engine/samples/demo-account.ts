/** The account with which developers try out the client. `npm start` prints its phone number and password. */
export const demoAccount = { phone: '13800000000', password: 'Quorvix2026' }

/** A second account, so that developers can try out sharing robots between two users. */
export const colleagueAccount = { ...demoAccount, phone: '13800000003' }
