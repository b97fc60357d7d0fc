import { store } from '@/store'
import { shortPackageName } from '@/utils/QLib/packages'

/** Returns the name of a package, shortened if the company has chosen so. */
export function ToPackageName(name?: string | null): string {
  if (!name) return ''
  return store.PlatformConfig.ProductPackageShortName === '1' ? shortPackageName(name) : name
}
