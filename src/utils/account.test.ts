import { expect, test } from 'vitest'
import { accountFor } from './account'

test.each([
  ['13800001111', '13800001111'],
  ['+86 138-0000-1111', '13800001111'],
  ['139 0000 1111 / 0551-6212345', '13900001111'],
  ['0551-6212345，13900001111', '13900001111'],
  ['0571-8888 6666', '0571-88886666'],
])('the proposed account for %s is %s', (phone, account) => {
  expect(accountFor(phone)).toBe(account)
})
