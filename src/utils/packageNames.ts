import { store } from '@/store'
import { shortPackageName } from '@/utils/QLib/packages'

/** A package's name, in the short form where the company has chosen it. */
export function ToPackageName(name?: string | null): string {
  if (!name) return ''
  return store.PlatformConfig.ProductPackageShortName === '1' ? shortPackageName(name) : name
}
