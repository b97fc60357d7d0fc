import type { Change, Operation, PagedOperation } from './operations'

export interface Product {
  ProductID: string
  Name: string
  Type: string
  Brand: string
  /** Shelf life, in `ExpireUnit`. */
  Expire: number
  ExpireUnit: '天' | '月'
  /** The person in charge. Defaults to whoever created the product. */
  Adminer: string
  AdminerID: string
  WorkmanshipID: string
  WorkmanshipName: string
  /** Kilograms of output that the amounts of the workmanship refer to. */
  WorkmanshipModelWeight: number
  BatchPrefix: string
  /** 1 if consumers may see the product on its public page. */
  H5Show: 0 | 1
  /** Comma-separated picture URLs. */
  DocUrls: string
  CertificateID: number
  Remark: string
  /** JSON text of an object that maps the names of tags to their texts. */
  CustomTags: string
  IsDel: number
  /** The product number contained in trace codes. */
  ProductNum: number
}

/** A package size: the smallest unit of a product, or a package that holds the next smaller ones. */
export interface ProductPackage {
  ProductPackageID: string
  PackageID: string
  ProductID: string
  PackageLevel: '1级' | '2级' | '3级' | '4级'
  ParentPackageID: string
  ParentLevelID: string
  /** How many packages of the next smaller size it holds; 0 for the smallest. */
  ParentCount: number
  /** Net weight of the smallest unit. */
  Weight: number
  WeightUnit: string
  PackageUnit: string
  /** Counts and unit names from this level down, such as 1箱:10盒:20袋. */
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

/** A package that bills may name, whether in stock or not. */
export interface CataloguePackage
  extends Pick<Product, 'ProductID' | 'Name' | 'Brand' | 'Type'>,
    Pick<
      ProductPackage,
      | 'ProductPackageID'
      | 'PackageLevel'
      | 'PackageRatio'
      | 'Weight'
      | 'WeightUnit'
      | 'PackageWeight'
      | 'PackageUnit'
    > {
  /** Selling price of one package. Missing until somebody has set it. */
  Price?: number
  /** Weight of a smallest unit. */
  LiteWeight: number
  LiteWeightUnit: string
}

/** A code that a pesticide maker assigns to its packages. */
export interface StandardCode {
  ID: string
  /** From 1 to 999. Never changes. */
  StandardCode: string
  StandardName: string
  StandardDesc: string
}

/** The registration of a pesticide. */
export interface StoreCertificate {
  ID: number
  Num: string
  Name: string
  NumLast6: string
  Holder: string
  PotionType: string
  TotalContent: string
  RegType: string
  Toxicity: string
  ExpireSTime: string
  ExpireETime: string
  Remark: string
}

/** A company that makes or packs pesticides on behalf of this one. */
export interface DelegationCompany {
  ID: number
  CompanyName: string
  ProductionLicenceNo: string
  ExpireDate: string
  Remark: string
}

type PackageId = Pick<ProductPackage, 'ProductID' | 'ProductPackageID'>

export interface CatalogueOperations {
  '/api/Product/Products': PagedOperation<
    Product,
    { IsDel?: number; ByStorage?: number; Type?: string }
  >
  '/api/Product/QuerySigleProductInfo': Operation<{ ProductID: string }, Product>
  '/api/product/CreateProduct': Operation<Partial<Product>, unknown>
  '/api/product/ModifyProduct': Operation<Change<Product, 'ProductID'>, unknown>
  '/api/product/DelProduct': Operation<{ ProductID: string }, unknown>
  '/api/Product/ProductPackages': Operation<
    {
      ProductID: string
      Level?: ProductPackage['PackageLevel']
      /** Leaves out consumables. */
      NoMaterials?: 1
      /** Only sizes that no other one contains. */
      IsMax?: 1
    },
    ProductPackage[]
  >
  /** Lists the packages of all products if neither type nor keyword is given. */
  '/api/Product/QueryStoreProductsGroupByPackage': PagedOperation<
    CataloguePackage,
    { ItemType?: string; MaxLevel?: 0 }
  >
  '/api/Product/SingleProductPackageByID': Operation<
    PackageId & { PackageID?: string },
    ProductPackage & {
      /** Current selling price of one package. Missing until somebody has set it. */
      Price?: number
    }
  >
  '/api/Product/CreateProductPackage': Operation<Partial<ProductPackage>, unknown>
  '/api/Product/ModifyProductPackage': Operation<
    Change<ProductPackage, 'ProductPackageID'>,
    unknown
  >
  '/api/product/DelProductPackage': Operation<PackageId, unknown>
  '/api/store/QueryStoreStandardCodes': PagedOperation<StandardCode>
  '/api/store/CreateStoreStandardCode': Operation<Partial<StandardCode>, unknown>
  '/api/store/ModifyStoreStandardName': Operation<{ Code: string; Name: string }, unknown>
  '/api/store/DelStoreStandardCode': Operation<{ Code: string }, unknown>
  '/api/store/QueryCertificates': PagedOperation<StoreCertificate>
  '/api/Store/QuerySingleCertificateByID': Operation<{ ID: number }, StoreCertificate>
  '/api/store/CreateCertificate': Operation<Partial<StoreCertificate>, unknown>
  '/api/store/ModifyStoreCertificate': Operation<Change<StoreCertificate, 'ID'>, unknown>
  '/api/store/DelStoreCertificateByID': Operation<{ ID: number }, unknown>
  '/api/store/QueryDelegationCompanys': PagedOperation<DelegationCompany>
  '/api/store/CreateDelegationCompany': Operation<Partial<DelegationCompany>, unknown>
  '/api/store/ModifyStoreDelegationCompany': Operation<Change<DelegationCompany, 'ID'>, unknown>
  '/api/store/DelStoreDelegationCompany': Operation<{ ID: number }, unknown>
}
