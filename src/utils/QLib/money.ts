import { $c } from '../amounts/exact'

const places = '仟佰拾亿仟佰拾万仟佰拾元角分'

/**
 * Writes an amount in formal Chinese numerals, such as 壹佰元整, and drops decimals beyond the second. Empty for
 * negative amounts and those of more than twelve digits.
 */
export function DxMoney(amount: number | string): string {
  const [yuan, fraction = ''] = String($c(amount)).split('.')
  const digits = yuan + `${fraction}00`.slice(0, 2)
  if (yuan.startsWith('-') || digits.length > places.length) return ''
  return [...digits]
    .map((digit, i) => '零壹贰叁肆伍陆柒捌玖'[Number(digit)] + places.slice(-digits.length)[i])
    .join('')
    .replace(/零角零分$/, '整')
    .replace(/零[仟佰拾]/g, '零')
    .replace(/零{2,}/g, '零')
    .replace(/零(?=[亿万])/g, '')
    .replace(/零+元/, '元')
    .replace(/亿零{0,3}万/, '亿')
    .replace(/^元/, '零元')
}

const billStatuses: Record<number, string> = {
  0: '未完成',
  1: '挂账未结清',
  2: '已完结',
  3: '未采集',
  [-1]: '已撤单',
  [-2]: '已作废',
}

export const BillStatus = (code: number): string => billStatuses[code] ?? ''

type Amount = number | string | null | undefined

const isKnown = (amount: Amount) => amount !== undefined && amount !== null

const inYuan = (decimals: string) =>
  decimals.replace(/\B(?=(\d{3})+\.)/g, ',').replace(/^(-?)/, '$1¥')

/** Formats an amount, such as ¥1,234.50. */
export const moneyText = (amount?: Amount): string =>
  isKnown(amount) ? inYuan($c(amount).toCents().value.toFixed(2)) : '--'

/** Formats the price of a package, such as ¥115.00/袋. Small ones may cost part of a cent: ¥0.125. */
export const priceText = (amount: Amount, unit = ''): string =>
  isKnown(amount)
    ? [
        inYuan(
          $c(amount)
            .value.toFixed(4)
            .replace(/0{1,2}$/, ''),
        ),
        unit,
      ]
        .filter(Boolean)
        .join('/')
    : '--'
