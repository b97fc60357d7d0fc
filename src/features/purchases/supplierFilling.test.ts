import { expect, test } from 'vitest'
import type { PublicSupplier, Supplier } from '@/records/supply'
import { licenceEnd, supplierFilling } from './supplierFilling'

test.each([
  ['2015年3月5日至2035年3月4日', '2035-03-04 00:00:00'],
  ['长期', '9999-12-31 00:00:00'],
  ['2001年05月06日至长期', '9999-12-31 00:00:00'],
  ['2015年3月5日至2035年13月4日', ''],
  ['以登记机关核准为准', ''],
  ['', ''],
])('the term %s ends on %s', (term, end) => {
  expect(licenceEnd(term)).toBe(end)
})

test('a second company takes the place of the first one, and of nothing that was typed', () => {
  const company = (known: Partial<PublicSupplier>) =>
    ({
      Name: '',
      Person: '',
      RegNum: '',
      SCNum: '',
      Address: '',
      BizLicenseImgUrl: '',
      SCImg: '',
      Period: '',
      SetDate: '',
      Business: '',
      ...known,
    }) satisfies PublicSupplier
  const fill = supplierFilling()
  const fields: Partial<Supplier> = { SupplierName: '', Tel: '13900000000', Address: '清河镇1号' }
  fill(fields, company({ Name: '甲', RegNum: '91A', SCImg: '//a.jpg', Period: '长期' }))
  expect(fields).toMatchObject({ SupplierName: '甲', Address: '清河镇1号', SCCertImg: '//a.jpg' })
  fields.Contacter = '田广生'
  fields.SCCertImg += ',//own.jpg'
  fill(fields, company({ Name: '乙' }))
  expect(fields).toMatchObject({
    SupplierName: '乙',
    Tel: '13900000000',
    Address: '清河镇1号',
    Contacter: '田广生',
    BusinessLicenceNo: '',
    BusinessLicenceExpireDate: '',
    SCCertImg: '//own.jpg',
  })
})
