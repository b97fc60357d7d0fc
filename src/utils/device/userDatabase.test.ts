import { beforeEach, expect, test, vi } from 'vitest'
import type { AccountInfo } from '@/records/account'
import { SqlHelper } from './SqlHelper'
import { openUserDatabase } from './userDatabase'

vi.mock('./SqlHelper', () => ({ SqlHelper: { Init: vi.fn() } }))

beforeEach(() => localStorage.clear())

test.each([
  ['a first user', undefined, '7_45'],
  ['the same user', '7_45_old', '7_45_old'],
  ['a colleague', '7_46', '7_45'],
  ['a user with the same id in another company', '8_45', '7_45'],
  ['whoever comes after an account without an id', '7_null', '7_45'],
  ['whoever comes, when named by hand', 'training_room', 'training_room'],
])('the database of %s', (_, stored, opened) => {
  if (stored) localStorage.setItem('DBName', JSON.stringify(stored))
  openUserDatabase({ StoreID: 7, StoreStaffID: 45 } as AccountInfo)
  expect(SqlHelper.Init).toHaveBeenLastCalledWith(opened)
  expect(localStorage.getItem('DBName')).toBe(JSON.stringify(opened))
})
