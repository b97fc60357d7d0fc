import { expect, test } from 'vitest'
import type { StoreStaff } from '@/records/company'
import { groups } from './teams'

test('somebody belongs to groups whose names hold a mark that joins others', () => {
  const all = ['包装组', '行政、后勤组', '质检'].map((name, id) => ({ id, name }))
  const namesOf = (GroupNames: string | null) => groups.namesOf({ GroupNames } as StoreStaff, all)
  expect(namesOf('包装组,行政、后勤组')).toEqual(['包装组', '行政、后勤组'])
  expect(namesOf('包装组、质检')).toEqual(['包装组', '质检'])
  expect([null, ''].map(namesOf)).toEqual([[], []])
})
