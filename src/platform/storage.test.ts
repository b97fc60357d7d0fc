import { beforeEach, expect, test, vi } from 'vitest'

const preferences = new Map<string, string>()
const keystore = new Map<string, string>()
const native = vi.hoisted(() => ({ isPhone: false, isLoaded: false }))

vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => native.isPhone } }))
vi.mock('@capacitor/preferences', () => ({
  Preferences: {
    keys: async () => ({ keys: [...preferences.keys()] }),
    get: async ({ key }: { key: string }) => ({ value: preferences.get(key) ?? null }),
    set: async ({ key, value }: { key: string; value: string }) => preferences.set(key, value),
    remove: async ({ key }: { key: string }) => preferences.delete(key),
  },
}))

/** The plugin loads at its first call, which the next one overtakes. */
async function load() {
  if (native.isLoaded) return
  native.isLoaded = true
  await new Promise((resolve) => setTimeout(resolve))
}

vi.mock('@aparajita/capacitor-secure-storage', () => ({
  SecureStorage: {
    getItem: async (key: string) => {
      await load()
      if (keystore.get(key) === 'damaged') throw new Error('invalidData')
      return keystore.get(key) ?? null
    },
    setItem: (key: string, value: string) => load().then(() => keystore.set(key, value)),
    removeItem: (key: string) => load().then(() => keystore.delete(key)),
  },
}))

async function start() {
  vi.resetModules()
  native.isLoaded = false
  const { storage } = await import('./storage')
  await storage.open()
  return storage
}

beforeEach(() => {
  localStorage.clear()
  preferences.clear()
  keystore.clear()
})

test.each([false, true])(
  'values survive a restart, damaged ones are missing (phone: %s)',
  async (isPhone) => {
    native.isPhone = isPhone
    const first = await start()
    first.set('AccountInfo', { StaffName: '李四' })
    first.set('DBName', '1_2')
    first.remove('DBName')
    localStorage.setItem('StoreInfo', '{"StoreID":')
    preferences.set('StoreInfo', '{"StoreID":')
    await vi.waitFor(() => expect(isPhone ? preferences.size : localStorage.length).toBe(2))

    const next = await start()
    expect(next.get('AccountInfo')).toEqual({ StaffName: '李四' })
    expect(next.get('DBName')).toBeUndefined()
    expect(next.get('StoreInfo')).toBeUndefined()
  },
)

test('in a full browser, values last until the app is closed', async () => {
  native.isPhone = false
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const storage = await start()
  storage.set('Tasks', [1])
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  storage.set('Tasks', [1, 2])
  storage.set('DBName', '1_2')
  storage.remove('DBName')
  full.mockRestore()
  expect(storage.get('Tasks')).toEqual([1, 2])
  expect(storage.get('DBName')).toBeUndefined()
  expect((await start()).get('Tasks')).toEqual([1])
  storage.set('Tasks', [3])
  expect((await start()).get('Tasks')).toEqual([3])
})

test('the first login after an installation survives a restart, unlike one from before it', async () => {
  native.isPhone = true
  keystore.set('AuthToken', '"old"')
  const first = await start()
  expect(first.get('AuthToken')).toBeUndefined()
  first.set('AuthHost', 'https://own')
  const second = await start()
  expect(second.get('AuthToken')).toBeUndefined()
  second.remove('AuthToken')
  second.set('AuthToken', 'new')
  second.set('ServerHost', 'https://server')
  await new Promise((resolve) => setTimeout(resolve, 10))
  expect((await start()).get('AuthToken')).toBe('new')
})

test('on a phone, the login token is only in the keystore, and a damaged one is ignored', async () => {
  native.isPhone = true
  const first = await start()
  first.set('AuthToken', 'secret')
  first.set('ServerHost', 'https://server')
  await vi.waitFor(() => expect(preferences.size).toBe(1))
  expect(preferences.has('AuthToken')).toBe(false)
  expect((await start()).get('AuthToken')).toBe('secret')

  keystore.set('AuthToken', 'damaged')
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const next = await start()
  expect(next.get('AuthToken')).toBeUndefined()
  expect(next.get('ServerHost')).toBe('https://server')
})
