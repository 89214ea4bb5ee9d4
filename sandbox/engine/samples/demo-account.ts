/** The account for trying out the client. `npm start` prints its phone number and password. */
export const demoAccount = { phone: '13800000000', password: 'Quorvix2026' }

/** Another account, with which the demo account can share robots. */
export const colleagueAccount = { ...demoAccount, phone: '13800000003' }
