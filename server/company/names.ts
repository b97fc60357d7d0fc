const surnames = [...'王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗']
const givenNames = [
  '建国',
  '秀英',
  '雅琴',
  '志强',
  '丽娜',
  '海涛',
  '晓燕',
  '文博',
  '春梅',
  '立新',
  '思远',
  '佳怡',
  '国栋',
]

/** Returns the name for a number. The first 260 names are different. */
export const personName = (index: number) =>
  surnames[index % surnames.length] + givenNames[index % givenNames.length]

/** Guesses the sex from the last character of the name. */
export const sexOf = (name: string) => (/[英琴娜燕梅怡静雨溪敏]$/.test(name) ? '女' : '男')

export const phoneNumber = (index: number) => `139${String(10000000 + index * 7919).slice(-8)}`

export const dateText = (year: number, index: number) =>
  `${year}-${String((index % 12) + 1).padStart(2, '0')}-${String(((index * 7) % 28) + 1).padStart(2, '0')}`
