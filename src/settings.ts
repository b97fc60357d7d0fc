import { WGT_VERSION } from './records/update'

/**
 * What differs from one installation to the next: given as environment variables when the app is
 * built, falling back to the stand-in servers on the app's own address.
 */
const env = import.meta.env

/** A release has no stand-ins: what would lead to one isn't offered there. */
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
  /** The service that turns a position into an address, and the key that it asks for. */
  geocoder: env.VITE_GEOCODER || `${location.origin}/stand-in`,
  geocoderKey: env.VITE_GEOCODER_KEY ?? '',
  hotline: env.VITE_HOTLINE || standIn('400-000-0000'),
  /** Set it to "on" once the phone shells hold the settings of a push service. */
  hasPushService: env.VITE_PUSH === 'on',
  resourceVersion: env.VITE_WGT_VERSION || WGT_VERSION,
  /** The public half of the update server's key, from `npm run package`. None: no package is installed. */
  updateKey: env.VITE_UPDATE_KEY ?? '',
}
