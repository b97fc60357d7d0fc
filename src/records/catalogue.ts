import type { Operation, PagedOperation } from './operations'

export interface Product {
  ProductID: string
  Name: string
  Type: string
  Brand: string
  /** Shelf life, counted in `ExpireUnit`. */
  Expire: number
  ExpireUnit: '天' | '月'
  Adminer: string
  AdminerID: string
  WorkmanshipID: string
  WorkmanshipName: string
  WorkmanshipModelWeight: number
  BatchPrefix: string
  H5Show: 0 | 1
  /** Addresses of pictures, joined by ",". */
  DocUrls: string
  CertificateID: number
  Remark: string
  /** JSON text of an object: the tags' texts by their names. */
  CustomTags: string
  IsDel: number
  /** The number that the product's trace codes carry. */
  ProductNum: number
}

/** A package specification: a product's smallest unit, or a package of the next smaller ones. */
export interface ProductPackage {
  ProductPackageID: string
  PackageID: string
  ProductID: string
  PackageLevel: '1级' | '2级' | '3级' | '4级'
  ParentPackageID: string
  ParentLevelID: string
  /** How many packages of the next smaller specification it holds; 0 for the smallest. */
  ParentCount: number
  /** Net weight of the smallest unit. */
  Weight: number
  WeightUnit: string
  PackageUnit: string
  /** Counts and unit words from this level down, such as 1箱:10盒:20袋. */
  PackageRatio: string
  /** Net weight of one package of this level, in `WeightUnit`. */
  PackageWeight: number
  PackageNum: number
  BarCode: string
  BatchSuffix: string
  StandardName: string
  PackageSize: string
  PackageGrossWeight: number
  PackageMaterial: string
  MaterialsJson: string
  Remark: string
}

export interface CatalogueOperations {
  '/api/Product/Products': PagedOperation<Product, { IsDel?: number; ByStorage?: number }>
  '/api/Product/ProductPackages': Operation<
    {
      ProductID: string
      /** Leaves out the consumables. */
      NoMaterials?: 1
      /** Only specifications that no other one holds. */
      IsMax?: 1
    },
    ProductPackage[]
  >
}
