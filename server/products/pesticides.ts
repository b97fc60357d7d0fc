import { certificates, delegationCompanies, standardCodes } from '../company/pesticides'
import { products } from '../company/products'
import { type Handlers, Refusal } from '../handlers'
import { page } from '../paging'
import { newNumber, recordHandlers } from '../storedRecords'
import type { World } from '../world'

const standard = recordHandlers(standardCodes, 'ID', { ID: (context) => `S${newNumber(context)}` })
const certificate = recordHandlers(certificates, 'ID', { ID: newNumber })
const producer = recordHandlers(delegationCompanies, 'ID', { ID: newNumber })

const findCode = (world: World, code?: string) =>
  standardCodes(world).find(({ StandardCode }) => String(StandardCode) === String(code))

/** Finds the id of a standard code, as requests only contain the code. */
const idOf = (world: World, code: string) => ({ ID: findCode(world, code)?.ID ?? '' })

export const pesticides: Handlers = {
  '/api/store/QueryStoreStandardCodes': (query, { world }) =>
    page(standard.list(world), query, ['StandardCode', 'StandardName']),
  '/api/store/CreateStoreStandardCode': (sent, context) => {
    if (findCode(context.world, sent.StandardCode)) throw new Refusal(-1, '规格码已存在')
    return standard.create(sent, context)
  },
  '/api/store/ModifyStoreStandardName': ({ Code, Name }, context) =>
    standard.modify({ ...idOf(context.world, Code), StandardName: Name }, context),
  '/api/store/DelStoreStandardCode': ({ Code }, context) =>
    standard.remove(idOf(context.world, Code), context),
  'api/store/QueryCarriedStandardByProductID': (query, { world }) => {
    const own = products(world).filter(({ ProductID }) => ProductID === query.ProductID)
    const standards = own.flatMap(({ ProductNum, Name }) => [
      { CarriedStandardNo: `Q/HXG ${ProductNum}-2024`, Description: `${Name}企业标准` },
      { CarriedStandardNo: `NY/T ${ProductNum}-2021`, Description: '行业标准' },
    ])
    return page(standards, query, ['CarriedStandardNo', 'Description'])
  },
  '/api/store/QueryCertificates': (query, { world }) =>
    page(certificate.list(world), query, ['Num', 'Name', 'Holder']),
  '/api/Store/QuerySingleCertificateByID': certificate.read,
  '/api/store/CreateCertificate': certificate.create,
  '/api/store/ModifyStoreCertificate': certificate.modify,
  '/api/store/DelStoreCertificateByID': certificate.remove,
  '/api/store/QueryDelegationCompanys': (query, { world }) =>
    page(producer.list(world), query, ['CompanyName', 'ProductionLicenceNo']),
  '/api/store/CreateDelegationCompany': producer.create,
  '/api/store/ModifyStoreDelegationCompany': producer.modify,
  '/api/store/DelStoreDelegationCompany': producer.remove,
}
