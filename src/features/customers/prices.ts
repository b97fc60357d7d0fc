/**
 * Returns the price in a typed text, which may end with a word: "12.5元" is 12.5, ".5" is 0.5, "1,200" is 1200.
 * Returns 0 if there is none, or if another number follows.
 */
export function parsePrice(text: string): number {
  const [, digits = ''] =
    /^\s*[¥￥]?\s*(\d{1,3}(?:[,，]\d{3})+(?:\.\d+)?|\d*\.\d+|\d+)(?!.*\d)/.exec(text) ?? []
  return Number(digits.replace(/[,，]/g, ''))
}
