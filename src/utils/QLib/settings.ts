import { storage } from '@/platform/storage'
import { store } from '@/store'
import { type MaybeRefused, noToast, Post, unlessRefused } from '@/utils/servers/request'

// Servers refuse users who may not read the company's settings, but also others while they are busy. Then the
// last answer on this device still applies, even if a colleague got it. Without one, a setting counts as not set.

type Settings = Record<string, string>

/** All operations store their answers here, so that screens never go by different ones. */
const storageKey = () => `${store.StoreInfo?.StoreID}_Settings`

/** Returns the last answers on this device. Undefined if there are none. */
export function lastSettings(keys: string[]): Settings | undefined {
  const known = storage.get<Settings>(storageKey()) ?? {}
  const knownKeys = keys.filter((key) => key in known)
  return knownKeys.length
    ? Object.fromEntries(knownKeys.map((key) => [key, known[key]]))
    : undefined
}

/** Returns `lastSettings` if the servers refuse, with their reason unless these are complete. */
async function latestKnown(
  keys: string[],
  read: () => Promise<Settings>,
): Promise<MaybeRefused<Settings>> {
  if (!keys.length) return { value: {}, refusal: '' }
  const answer = await unlessRefused(read)
  if (!answer.value) {
    const value = lastSettings(keys)
    return { value, refusal: keys.every((key) => value && key in value) ? '' : answer.refusal }
  }
  const unset = Object.fromEntries(keys.map((key) => [key, '']))
  storage.set(storageKey(), { ...storage.get<Settings>(storageKey()), ...unset, ...answer.value })
  return answer
}

/** Returns a setting of the company; "0" if it isn't set. */
export async function GetSysConfigValue(key: string): Promise<string> {
  const read = async () => {
    const setting = await Post('/api/store/StoreSettingByKey', { SKey: key }, noToast)
    return { [key]: setting?.SValue ?? '' }
  }
  return (await latestKnown([key], read)).value?.[key] || '0'
}

/** Returns several settings of the company. Keys that aren't set are absent or empty. */
export async function GetSysConfigValues(keys: string[]): Promise<Settings> {
  return (await settingsIfKnown(keys)).value ?? {}
}

/** Like `GetSysConfigValues`, but tells why some settings are unknown, and has no value if all are. */
export function settingsIfKnown(keys: string[]) {
  const read = async () => {
    const settings = await Post('/api/store/StoreSettingByKeys', { SKeys: keys.join(',') }, noToast)
    return Object.fromEntries(settings.map(({ SKey, SValue }) => [SKey, SValue]))
  }
  return latestKnown(keys, read)
}

/** Like `GetSysConfigValues`, by an operation that some screens use. */
export async function GetSysConfigObj(
  SKeys: string,
  path:
    | '/api/Store/StoreSettingObjByKeys'
    | '/api/store/StoreSettingObjByKeys' = '/api/Store/StoreSettingObjByKeys',
): Promise<Settings> {
  const read = () => Post(path, { SKeys }, noToast)
  return (await latestKnown(SKeys.split(','), read)).value ?? {}
}
