import { expect, test } from 'vitest'
import type { StoreStaff } from '@/records/company'
import { groups } from './teams'

test('names of groups may contain a separator', () => {
  const all = ['包装组', '行政、后勤组', '质检'].map((name, id) => ({ id, name }))
  const namesOf = (GroupNames: string | null) => groups.namesOf({ GroupNames } as StoreStaff, all)
  expect(namesOf('包装组,行政、后勤组')).toEqual(['包装组', '行政、后勤组'])
  expect(namesOf('包装组、质检')).toEqual(['包装组', '质检'])
  expect([null, ''].map(namesOf)).toEqual([[], []])
})
