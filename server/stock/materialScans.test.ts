import { expect, test } from 'vitest'
import { testServers } from '../testing/testServers'
import { groupBy, moveStock, stock, stockWhere, takeOut } from './index'
import { labelled } from './materialScans'

const cause = { Desc: '报损', BillNo: '', Loger: '' }

test('scanned materials are counted, moved and written off, and nothing twice', () => {
  const { world, on } = testServers()
  const post = on('A')
  const batches = groupBy([...labelled(world)], ([, { StorageID }]) => StorageID)
  const whole = batches.find((packages) => packages.length > 1) ?? []
  const [[code, { StorageID: id, count }], [sameBatch]] = whole
  const left = (ID: number) => stock(world).find((line) => line.ID === ID)?.SurplusCount
  const find = (...Codes: string[]) => post('/api/Collect/CheckStorageItemCodes', { Codes })

  const all = find(...whole.map(([label]) => label))
  expect(all[0].StorageItemCheckCodeObjs[0].Count).toBe(left(id))
  const both = find(code, sameBatch.toLowerCase())
  const [{ Count }] = both[0].StorageItemCheckCodeObjs
  post('/api/Collect/SubmitStorageItemScanCheck', { CheckCodeResult: both })
  expect(left(id)).toBe(Count)

  const CheckCodeResult = find(code)
  const move = () =>
    post('/api/Collect/SubmitStorageItemScanTransfer', {
      CheckCodeResult,
      InWarehouseID: 410,
      InWarehouseName: '',
      Remark: '',
      DocUrl: '',
    })
  move()
  expect(left(id)).toBe(Count - count)
  expect(move).toThrow('已不在原库房')

  const moved = find(code)
  expect(moved).toMatchObject([{ WarehouseID: 410 }])
  const writeOff = () =>
    post('/api/Collect/SubmitStorageItemScanBroken', { CheckCodeResult: moved })
  writeOff()
  expect(left(moved[0].StorageItemCheckCodeObjs[0].StorageID)).toBe(0)
  expect(writeOff).toThrow('没有在库记录')
})

test('opened packages contain the remaining quantity', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [line] = stockWhere(world, { ItemID: 'M2001' }).filter(
    ({ SurplusCount }) => SurplusCount === 120,
  )
  const labels = [...labelled(world)].flatMap(([code, { StorageID }]) =>
    StorageID === line.ID ? code : [],
  )
  takeOut(world, [{ line, count: 2 }], cause)
  const find = (...Codes: string[]) => post('/api/Collect/CheckStorageItemCodes', { Codes })
  post('/api/Collect/SubmitStorageItemScanCheck', { CheckCodeResult: find(...labels) })
  expect(line.SurplusCount).toBe(118)

  const move = (CheckCodeResult: ReturnType<typeof find>, InWarehouseID: number) =>
    post('/api/Collect/SubmitStorageItemScanTransfer', {
      CheckCodeResult,
      InWarehouseID,
      ...{ InWarehouseName: '', Remark: '', DocUrl: '' },
    })
  const [first, ...others] = labels
  move(find(first), 410)
  move(find(...others), 410)
  expect(line.SurplusCount).toBe(0)
  expect(find(...labels)).toMatchObject([{ StorageItemCheckCodeObjs: [{ Count: 118 }] }])
})

test('packages that a form has moved are found where they lie', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [line] = stockWhere(world, { ItemID: 'M2001' }).filter(
    ({ SurplusCount }) => SurplusCount === 120,
  )
  const [first, ...others] = [...labelled(world)].flatMap(([code, { StorageID }]) =>
    StorageID === line.ID ? code : [],
  )
  const places = (...Codes: string[]) =>
    post('/api/Collect/CheckStorageItemCodes', { Codes }).map((place) => [
      place.WarehouseID,
      place.StorageItemCheckCodeObjs[0].Count,
    ])
  const move = (count: number) => moveStock(world, [{ line, count }], 410, cause)
  move(40)
  expect(places(first)).toEqual([[line.WarehouseID, 40]])
  expect(places(first, ...others)).toEqual([
    [line.WarehouseID, 80],
    [410, 40],
  ])
  move(80)
  expect(places(first, ...others)).toEqual([[410, 120]])
  // Packages that were used up aren't found anywhere.
  takeOut(
    world,
    [{ line: stockWhere(world, { WarehouseID: 410 }).slice(-1)[0], count: 120 }],
    cause,
  )
  expect(() => places(first)).toThrow('没有在库记录')
})
