import { Post } from '@/utils/servers/request'

/** Returns a setting of the company; "0" if it isn't set. */
export async function GetSysConfigValue(key: string): Promise<string> {
  const setting = await Post('/api/store/StoreSettingByKey', { SKey: key })
  return setting?.SValue || '0'
}

/** Returns several settings of the company. Keys that aren't set are absent. */
export async function GetSysConfigValues(keys: string[]): Promise<Record<string, string>> {
  if (!keys.length) return {}
  const settings = await Post('/api/store/StoreSettingByKeys', { SKeys: keys.join(',') })
  return Object.fromEntries(settings.map(({ SKey, SValue }) => [SKey, SValue]))
}
