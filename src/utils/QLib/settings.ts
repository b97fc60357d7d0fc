import { storage } from '@/platform/storage'
import { store } from '@/store'
import { ifTold, Post, quiet } from '@/utils/servers/request'

// Servers refuse users who may not read the company's settings, but also others while they are busy. Then the
// last answer on this device still applies, even if a colleague got it. Without one, a setting counts as not set.

type Settings = Record<string, string>

/** All operations share what they were told, so that screens never go by different answers. */
const storageKey = () => `${store.StoreInfo?.StoreID}_Settings`

/** Returns the last answers on this device. Undefined if there are none. */
export function lastSettings(keys: string[]): Settings | undefined {
  const known = storage.get<Settings>(storageKey()) ?? {}
  const told = keys.filter((key) => key in known)
  return told.length ? Object.fromEntries(told.map((key) => [key, known[key]])) : undefined
}

/** Returns `lastSettings` if the servers refuse. */
async function lastTold(keys: string[], reading: Promise<Settings>): Promise<Settings | undefined> {
  const told = await ifTold(reading)
  if (!told) return lastSettings(keys)
  const unset = Object.fromEntries(keys.map((key) => [key, '']))
  storage.set(storageKey(), { ...storage.get<Settings>(storageKey()), ...unset, ...told })
  return told
}

/** Returns a setting of the company; "0" if it isn't set. */
export async function GetSysConfigValue(key: string): Promise<string> {
  const read = async () => {
    const setting = await Post('/api/store/StoreSettingByKey', { SKey: key }, quiet)
    return { [key]: setting?.SValue ?? '' }
  }
  return (await lastTold([key], read()))?.[key] || '0'
}

/** Returns several settings of the company. Keys that aren't set are absent or empty. */
export async function GetSysConfigValues(keys: string[]): Promise<Settings> {
  return (keys.length && (await settingsIfTold(keys))) || {}
}

/** Like `GetSysConfigValues`, but returns undefined if the servers refuse and have never answered. */
export function settingsIfTold(keys: string[]) {
  const read = async () => {
    const settings = await Post('/api/store/StoreSettingByKeys', { SKeys: keys.join(',') }, quiet)
    return Object.fromEntries(settings.map(({ SKey, SValue }) => [SKey, SValue]))
  }
  return lastTold(keys, read())
}

/** Like `GetSysConfigValues`, by an operation that some screens use. */
export async function GetSysConfigObj(SKeys: string): Promise<Settings> {
  const reading = Post('/api/Store/StoreSettingObjByKeys', { SKeys }, quiet)
  return (await lastTold(SKeys.split(','), reading)) ?? {}
}
