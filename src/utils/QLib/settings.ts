import { storage } from '@/platform/storage'
import { store } from '@/store'
import { ifTold, Post, quiet } from '@/utils/servers/request'

// Servers refuse users who may not read the company's settings, but also others while they are busy. Then the
// last answer on this device still applies, even if a colleague got it. Without one, a setting counts as not set.

type Settings = Record<string, string>

const storageKey = (SKeys: string) => `${store.StoreInfo?.StoreID}_Settings_${SKeys}`

/** Returns undefined if the servers refuse and have never answered on this device. */
async function lastTold(SKeys: string, reading: Promise<Settings>): Promise<Settings | undefined> {
  const key = storageKey(SKeys)
  const told = await ifTold(reading)
  if (told) storage.set(key, told)
  return told ?? storage.get(key)
}

/** Returns a setting of the company; "0" if it isn't set. */
export async function GetSysConfigValue(key: string): Promise<string> {
  const read = async () => {
    const setting = await Post('/api/store/StoreSettingByKey', { SKey: key }, quiet)
    return { [key]: setting?.SValue ?? '' }
  }
  return (await lastTold(key, read()))?.[key] || '0'
}

/** Returns several settings of the company. Keys that aren't set are absent. */
export async function GetSysConfigValues(keys: string[]): Promise<Settings> {
  return (keys.length && (await settingsIfTold(keys))) || {}
}

/** Like `GetSysConfigValues`, but returns undefined if the servers refuse and have never answered. */
export function settingsIfTold(keys: string[]) {
  const SKeys = keys.join(',')
  const read = async () => {
    const settings = await Post('/api/store/StoreSettingByKeys', { SKeys }, quiet)
    return Object.fromEntries(settings.map(({ SKey, SValue }) => [SKey, SValue]))
  }
  return lastTold(SKeys, read())
}

/** Returns what `settingsIfTold` would return if the servers refused. */
export const lastSettings = (keys: string[]) => storage.get<Settings>(storageKey(keys.join(',')))

/** Like `GetSysConfigValues`, by an operation that some screens use. */
export async function GetSysConfigObj(SKeys: string): Promise<Settings> {
  const reading = Post('/api/Store/StoreSettingObjByKeys', { SKeys }, quiet)
  return (await lastTold(SKeys, reading)) ?? {}
}
