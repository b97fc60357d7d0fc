import { ifTold, Post, quiet } from '@/utils/servers/request'

// Not everyone may read the company's settings. If the servers refuse, a setting counts as not set.

/** Returns a setting of the company; "0" if it isn't set. */
export async function GetSysConfigValue(key: string): Promise<string> {
  const setting = await ifTold(Post('/api/store/StoreSettingByKey', { SKey: key }, quiet))
  return setting?.SValue || '0'
}

/** Returns several settings of the company. Keys that aren't set are absent. */
export async function GetSysConfigValues(keys: string[]): Promise<Record<string, string>> {
  return (keys.length && (await settingsIfTold(keys))) || {}
}

/** Like `GetSysConfigValues`, but returns undefined if the servers refuse. */
export async function settingsIfTold(keys: string[]) {
  const SKeys = keys.join(',')
  const settings = await ifTold(Post('/api/store/StoreSettingByKeys', { SKeys }, quiet))
  return settings && Object.fromEntries(settings.map(({ SKey, SValue }) => [SKey, SValue]))
}

/** Like `GetSysConfigValues`, by an operation that some screens use. */
export async function GetSysConfigObj(SKeys: string): Promise<Record<string, string>> {
  return (await ifTold(Post('/api/Store/StoreSettingObjByKeys', { SKeys }, quiet))) ?? {}
}
