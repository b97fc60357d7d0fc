import { expect, test } from 'vitest'
import { makeCode, readCode } from './codeLayout'

test.each([
  ['the layout', 'K2QR5123453ABCDE', 12345, 3],
  ['leading zeros', 'A0300712WXYZ98765', 7, 1],
  ['32 characters, 11 of them in front', '98765432101K2QR5123453ABCDEFGHIJ', 12345, 3],
  ['15 characters', 'K2QR5123453ABCD', 0, 0],
  ['nothing', undefined, 0, 0],
  ['no digit at position 1', 'KX35123453ABCDEF', 0, 0],
  ['a blank for the length', 'K2QR 123453ABCDE', 0, 0],
  ['a letter in the product number', 'K2QR512A453ABCDE', 0, 0],
  ['a letter for the level', 'K2QR512345XABCDE', 0, 0],
  ['a layout longer than the code', 'K9ABCDEFGHI91234', 0, 0],
])('reads %s', (_, code, ProductNum, Level) => {
  expect(readCode(code)).toEqual({ ProductNum, Level })
})

test('made codes are distinct and read back', () => {
  const codes = [1, 2, 36, 99_999].map((serial) =>
    makeCode({ ProductNum: 20418, Level: 2, serial }),
  )
  expect(new Set(codes).size).toBe(codes.length)
  for (const code of codes) {
    expect(code).toHaveLength(16)
    expect(readCode(code)).toEqual({ ProductNum: 20418, Level: 2 })
  }
})
