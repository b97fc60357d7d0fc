import { SecureStorage } from '@aparajita/capacitor-secure-storage'
import { Capacitor } from '@capacitor/core'
import { Preferences } from '@capacitor/preferences'

/** Values that survive a restart, by key. Call `open` first; everything else is then synchronous. */
interface Storage {
  open(): Promise<void>
  get<Value>(key: string): Value | undefined
  /** Never throws. A value for which there is no room only lasts until the app is closed. */
  set(key: string, value: unknown): void
  remove(key: string): void
}

/** Treats damaged values as missing. */
function parsed<Value>(text: string | null | undefined): Value | undefined {
  try {
    return text ? JSON.parse(text) : undefined
  } catch {
    return undefined
  }
}

function browser(): Storage {
  /** Values that didn't fit into the storage, by key. They last until the page is closed. */
  const unstored = new Map<string, string>()

  return {
    open: async () => {},
    get: (key) => parsed(unstored.get(key) ?? localStorage.getItem(key)),
    set(key, value) {
      const text = JSON.stringify(value)
      try {
        localStorage.setItem(key, text)
        unstored.delete(key)
      } catch (error) {
        console.warn(`No room for ${key}`, error)
        unstored.set(key, text)
      }
    },
    remove(key) {
      unstored.delete(key)
      localStorage.removeItem(key)
    },
  }
}

interface Store {
  read(key: string): Promise<string | null>
  write(key: string, text: string): Promise<void>
  remove(key: string): Promise<void>
}

const preferences: Store = {
  read: async (key) => (await Preferences.get({ key })).value,
  write: (key, value) => Preferences.set({ key, value }),
  remove: (key) => Preferences.remove({ key }),
}

const keystore: Store = {
  read: (key) => SecureStorage.getItem(key),
  write: (key, text) => SecureStorage.setItem(key, text),
  remove: (key) => SecureStorage.removeItem(key),
}

const secrets = ['AuthToken']
const storeOf = (key: string) => (secrets.includes(key) ? keystore : preferences)

/**
 * Stores values outside the web view, whose own storage the phone may clear. The native shell carries out
 * writes in order, even if the app restarts right after them.
 */
function phone(): Storage {
  const values = new Map<string, string>()

  async function read(key: string) {
    try {
      const text = await storeOf(key).read(key)
      if (text !== null) values.set(key, text)
    } catch (error) {
      // A secret may outlive the system key that decrypts it.
      console.warn(`Unreadable value of ${key}`, error)
    }
  }

  return {
    async open() {
      const { keys } = await Preferences.keys()
      // Always read secrets: their plugin loads at its first call, which the next one may overtake.
      await Promise.all([...keys, ...secrets].map(read))
      // The keychain survives uninstalling the app. A new installation starts without its login.
      if (keys.length === 0) secrets.forEach(this.remove)
    },
    get: (key) => parsed(values.get(key)),
    set(key, value) {
      const text = JSON.stringify(value)
      values.set(key, text)
      storeOf(key).write(key, text).catch(console.error)
    },
    remove(key) {
      values.delete(key)
      storeOf(key).remove(key).catch(console.error)
    },
  }
}

export const storage = Capacitor.isNativePlatform() ? phone() : browser()
