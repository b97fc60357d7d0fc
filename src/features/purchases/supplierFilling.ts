import type { PublicSupplier, Supplier } from '@/records/supply'
import { formatDate } from '@/utils/QLib/dates'

const FOR_EVER = '9999-12-31 00:00:00'

/** Returns the last day of a licence's term. Empty if it can't be read. */
export function licenceEnd(term: string): string {
  const end = term.slice(term.indexOf('至') + 1).trim()
  if (end === '长期') return FOR_EVER
  const [, year, ...parts] = /^(\d{4})年(\d{1,2})月(\d{1,2})日$/.exec(end) ?? []
  const date = [year, ...parts.map((part) => part.padStart(2, '0'))].join('-')
  return year && formatDate(date) === date ? `${date} 00:00:00` : ''
}

const known = (company: PublicSupplier) => ({
  SupplierName: company.Name,
  Contacter: company.Person,
  Address: company.Address,
  BusinessLicenceNo: company.RegNum,
  BusinessLicenceImg: company.BizLicenseImgUrl,
  BusinessLicenceExpireDate: licenceEnd(company.Period),
  SCCertNo: company.SCNum,
  SCCertImg: company.SCImg,
})

type Known = ReturnType<typeof known>

/** Returns what a field holds besides `brought`, which an earlier company has filled in. */
function own(field: keyof Known, text = '', brought = '') {
  if (field !== 'SCCertImg') return text === brought ? '' : text
  const pictures = text.split(',')
  return pictures.filter((picture) => !brought.split(',').includes(picture)).join(',')
}

/**
 * Returns a function that fills the form of a supplier with what is known about a company. It removes what an
 * earlier company has filled in, so that nobody gets the licence of another, and keeps what was typed if
 * nothing new is known.
 */
export function supplierFilling() {
  let brought: Partial<Known> = {}
  return (fields: Partial<Supplier>, company: PublicSupplier) => {
    const values = known(company)
    for (const field of Object.keys(values) as (keyof Known)[]) {
      fields[field] = values[field] || own(field, fields[field], brought[field])
    }
    brought = values
  }
}
