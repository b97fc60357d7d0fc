import { WGT_VERSION } from './records/update'

/**
 * Values that differ between installations. They are set by environment variables when the app is built, and
 * default to the stand-in servers at the app's own address.
 */
const env = import.meta.env

/** Releases have no stand-ins, so they don't offer what would lead to one. */
const standIn = (address: string) => (env.MODE === 'production' ? '' : address)
const standInPage = (name: string) => standIn(`${location.origin}/stand-in/${name}`)

export const settings = {
  /** The authentication server, in its three environments. */
  authHosts: {
    production: env.VITE_AUTH_HOST || location.origin,
    test: env.VITE_AUTH_HOST_TEST || standIn(location.origin),
    development: env.VITE_AUTH_HOST_DEV || standIn(location.origin),
  },
  fileHost: env.VITE_FILE_HOST || location.origin,
  agreementPage: env.VITE_AGREEMENT_PAGE || standInPage('agreement'),
  privacyPage: env.VITE_PRIVACY_PAGE || standInPage('privacy'),
  feedbackPage: env.VITE_FEEDBACK_PAGE || standInPage('feedback'),
  chatPage: env.VITE_CHAT_PAGE || standInPage('chat'),
  registrationPage: env.VITE_REGISTRATION_PAGE || standInPage('registration'),
  /** The service that turns a position into an address, and its key. */
  geocoder: env.VITE_GEOCODER || standIn(`${location.origin}/stand-in`),
  geocoderKey: env.VITE_GEOCODER_KEY ?? '',
  hotline: env.VITE_HOTLINE || standIn('400-000-0000'),
  /** Set VITE_PUSH to "on" once the phone shells contain the settings of a push service. */
  hasPushService: env.VITE_PUSH === 'on',
  resourceVersion: env.VITE_WGT_VERSION || WGT_VERSION,
  /** Public half of the update server's key, from `npm run package`. If empty, no package is installed. */
  updateKey: env.VITE_UPDATE_KEY ?? '',
}
