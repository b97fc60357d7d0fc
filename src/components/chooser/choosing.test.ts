import { expect, test } from 'vitest'
import { SetDeviceInfo } from '@/store'
import { rowsThatFit } from './choosing'

test.each([
  [736, 9, 7],
  [150, 5, 5],
])('a window %i px high has room for %i people or %i warehouses', (windowHeight, ...rows) => {
  SetDeviceInfo({ windowHeight, statusBarHeight: 20 })
  expect([rowsThatFit(60, 140), rowsThatFit(50, 340)]).toEqual(rows)
})
