import { Capacitor } from '@capacitor/core'
import { PushNotifications } from '@capacitor/push-notifications'
import { settings } from '@/settings'

/** The data of a message, as delivered by the push service. */
export interface PushMessage {
  payload?: string
  /** Only in notifications delivered through Apple. */
  aps?: unknown
  type?: string
  content?: string
}

interface Push {
  onMessage(handler: (message: PushMessage, isTapped: boolean) => void): void
  /** Returns the id of this installation at the push service; empty if there is none. */
  clientId(): Promise<string>
}

function phone(): Push {
  const registered = new Promise<string>((resolve) => {
    PushNotifications.addListener('registration', ({ value }) => resolve(value))
    PushNotifications.addListener('registrationError', ({ error }) => {
      console.warn('No push messages', error)
      resolve('')
    })
  })
  PushNotifications.requestPermissions()
    .then(() => PushNotifications.register())
    .catch(console.warn)
  return {
    onMessage(handler) {
      PushNotifications.addListener('pushNotificationReceived', ({ data }) => handler(data, false))
      PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
        handler(notification.data, true),
      )
    },
    // If the service can't be reached, it may never answer.
    clientId: () =>
      Promise.race([registered, new Promise<string>((resolve) => setTimeout(resolve, 5000, ''))]),
  }
}

const none: Push = { onMessage: () => {}, clientId: async () => '' }

function choose() {
  // Without push settings in the native shell, registering crashes the app on Android.
  if (Capacitor.isNativePlatform() && settings.hasPushService) return phone()
  console.info('No push messages here')
  return none
}

export const push = choose()
