import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const RELEASED = 'src/utils/device/releasedTables.sql'

/** Returns the statements that create tables, in alphabetical order. */
const tablesIn = (files: string[]) =>
  files
    .flatMap((file) => readFileSync(file, 'utf8').match(/CREATE TABLE[^`;]*/g) ?? [])
    .map((statement) => statement.replace(/\n +/g, '\n'))
    .sort()

test('new databases have the same tables as those of phones in use', () => {
  const sources = readdirSync('src', { encoding: 'utf8', recursive: true })
    .filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file) && !file.includes('__mocks__'))
    .map((file) => `src/${file}`)
  expect(tablesIn(sources), `Read the top of ${RELEASED}`).toEqual(tablesIn([RELEASED]))
})
