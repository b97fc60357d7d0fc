import type { ProductPackage } from '@/records/catalogue'
import { ProductPackageName, packageIdOf } from '@/utils/QLib/packages'

/** Initial values of a form for the package of a product. */
export const noPackage = {
  ProductPackageID: '',
  ProductPackageName: '',
  PackageUnit: '',
  PackageWeight: 0,
  Weight: 0,
  WeightUnit: '',
}

export const chosenPackage = (size: ProductPackage): typeof noPackage => ({
  ProductPackageID: packageIdOf(size),
  ProductPackageName: ProductPackageName(size),
  PackageUnit: size.PackageUnit,
  PackageWeight: size.PackageWeight,
  Weight: size.Weight,
  WeightUnit: size.WeightUnit,
})
