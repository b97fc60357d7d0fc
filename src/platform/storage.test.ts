import { beforeEach, expect, test, vi } from 'vitest'

const preferences = new Map<string, string>()
const keystore = new Map<string, string>()
const native = vi.hoisted(() => ({ isPhone: false }))

vi.mock('@capacitor/core', () => ({ Capacitor: { isNativePlatform: () => native.isPhone } }))
vi.mock('@capacitor/preferences', () => ({
  Preferences: {
    keys: async () => ({ keys: [...preferences.keys()] }),
    get: async ({ key }: { key: string }) => ({ value: preferences.get(key) ?? null }),
    set: async ({ key, value }: { key: string; value: string }) => preferences.set(key, value),
    remove: async ({ key }: { key: string }) => preferences.delete(key),
  },
}))
vi.mock('@aparajita/capacitor-secure-storage', () => ({
  SecureStorage: {
    getItem: async (key: string) => {
      if (keystore.get(key) === 'damaged') throw new Error('invalidData')
      return keystore.get(key) ?? null
    },
    setItem: async (key: string, value: string) => keystore.set(key, value),
    removeItem: async (key: string) => keystore.delete(key),
  },
}))

async function start() {
  vi.resetModules()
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
