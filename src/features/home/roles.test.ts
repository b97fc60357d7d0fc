import { expect, test } from 'vitest'
import { dashboardRoles, hasNoDashboard } from './roles'

test.each([
  ['超级管理员', ['财务', '生产', '销售']],
  ['仓管,超级管理员', ['仓管']],
  ['内勤', []],
  [undefined, []],
])('%s sees the figures of %j', (names, seen) => {
  const roles = dashboardRoles(names)
  expect(roles.filter((role) => !['超级管理员', '内勤', ''].includes(role))).toEqual(seen)
  expect(hasNoDashboard(roles)).toBe(seen.length === 0)
})
