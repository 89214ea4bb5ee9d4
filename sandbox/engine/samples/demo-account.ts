/** The account to try the client with; what `npm start` prints. */
export const demoAccount = { phone: '13800000000', password: 'Quorvix2026' }
