/** What the app says of itself, to its users and to the server. */
export const about = { name: 'Varnoli', version: '2.3.28' }

// What follows comes with the app and its shop server, unless the build names another address. Set to
// nothing, it isn't set.

export const baseUrl: string = import.meta.env.VITE_API || '/api/'

/** Where the app's pictures lie; pages append a path to it. */
export const CDN_URL: string = import.meta.env.VITE_CDN_URL || `${import.meta.env.BASE_URL}static/`

export const privacyPolicy: string = import.meta.env.VITE_PRIVACY || `${import.meta.env.BASE_URL}privacy.html`
