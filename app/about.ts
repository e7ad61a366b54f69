/** What the app says of itself, to its users and to the server. */
export const about = { name: 'Varnoli', version: '2.3.28' }

/** The privacy policy: the one that comes with the app, or another address that the build names. */
export const privacyPolicy: string = import.meta.env.VITE_PRIVACY ?? `${import.meta.env.BASE_URL}privacy.html`
