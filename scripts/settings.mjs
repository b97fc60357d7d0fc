const needed = {
  VITE_AUTH_HOST: 'on a phone it finds no server',
  VITE_FILE_HOST: 'on a phone it shows and sends no pictures',
  VITE_UPDATE_KEY: 'it can never install an update',
  VITE_WGT_VERSION: 'it takes the last update package for a newer one, and goes back to it',
  VITE_AGREEMENT_PAGE: 'it offers no user agreement',
  VITE_PRIVACY_PAGE: 'it offers no privacy policy',
  VITE_REGISTRATION_PAGE: 'it offers no registration',
  VITE_FEEDBACK_PAGE: 'it offers no feedback',
  VITE_CHAT_PAGE: 'it offers no chat with the service',
  VITE_HOTLINE: 'it offers no hotline',
  VITE_GEOCODER: 'it offers no address for a position',
}

/** Prints what a release built with these environment variables won't be able to do. */
export function printMissingSettings(env) {
  for (const [name, lack] of Object.entries(needed))
    if (!env[name]) console.log(`Built without ${name}: ${lack}.`)
}
