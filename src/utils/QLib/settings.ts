import { Post } from '@/utils/request'

/** One setting of the company; "0" when it has none of that name. */
export async function GetSysConfigValue(key: string): Promise<string> {
  const setting = await Post('/api/store/StoreSettingByKey', { SKey: key })
  return setting?.SValue || '0'
}

/** Several settings at once; a key that the company has not set is absent. */
export async function GetSysConfigValues(keys: string[]): Promise<Record<string, string>> {
  if (!keys.length) return {}
  const settings = await Post('/api/store/StoreSettingByKeys', { SKeys: keys.join(',') })
  return Object.fromEntries(settings.map(({ SKey, SValue }) => [SKey, SValue]))
}
