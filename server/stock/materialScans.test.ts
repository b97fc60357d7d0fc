import { expect, test } from 'vitest'
import { testServers } from '../testServers'
import { stock } from './index'
import { labelled } from './materialScans'

test('scanned materials are counted, moved and written off, and nothing twice', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [[code, id], [sameBatch]] = labelled(world)
  const left = (ID: number) => stock(world).find((line) => line.ID === ID)?.SurplusCount
  const find = (...Codes: string[]) => post('/api/Collect/CheckStorageItemCodes', { Codes })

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
  expect(left(id)).toBe(Count / 2)
  expect(move).toThrow('已不在原库房')

  const moved = find(code)
  expect(moved).toMatchObject([{ WarehouseID: 410 }])
  const writeOff = () =>
    post('/api/Collect/SubmitStorageItemScanBroken', { CheckCodeResult: moved })
  writeOff()
  expect(left(moved[0].StorageItemCheckCodeObjs[0].StorageID)).toBe(0)
  expect(writeOff).toThrow('没有在库记录')
})
