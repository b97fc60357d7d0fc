import { toString as qrPicture } from 'qrcode'
import { makeCode, readCode } from '../src/records/codeLayout'
import { demoCodes } from './company/goods'
import { company } from './company/organisations'
import type { Visit } from './handlers'
import { ledger } from './ledger'
import { htmlPage } from './webPages'

const PRODUCT = 1001
const BOXES = 2
const BAGS = 3

/** The codes of the first carton that nobody has collected yet, in the order of scanning. */
function freshCarton({ world }: Visit) {
  const code = (Level: number, serial: number) => makeCode({ ProductNum: PRODUCT, Level, serial })
  let carton = 1
  while (ledger(world)[code(3, carton)]) carton++
  const boxes = Array.from({ length: BOXES }, (_, index) => {
    const box = (carton - 1) * BOXES + index + 1
    const bags = Array.from({ length: BAGS }, (_, bag) => code(1, (box - 1) * BAGS + bag + 1))
    return { title: `第${index + 1}盒`, codes: [...bags, code(2, box)] }
  })
  return [...boxes, { title: '整箱', codes: [code(3, carton)] }]
}

const units = ['袋', '盒', '箱']

/** What lies in stock, for the first of the sale bills and against it. */
const stock = [
  { title: '已入库，可出库：第一张销售单需要的2盒', codes: demoCodes.boxes },
  {
    title: '不能随该销售单出库',
    codes: [demoCodes.otherProduct, demoCodes.locked, demoCodes.sold],
  },
]

/** Trace codes to scan from the screen. Some are printed as an address, as on real packages. */
export async function demoCodesPage(visit: Visit): Promise<string> {
  const address = (code: string) => `${visit.origin}/t/${company.StoreNum}?c=${code}`
  const figure = async (code: string, index: number) => {
    const isAddress = index % 2 === 1
    const picture = await qrPicture(isAddress ? address(code) : code, { type: 'svg', margin: 4 })
    const unit = units[readCode(code).Level - 1]
    const kind = isAddress ? '，网址' : ''
    return `<figure>${picture}<figcaption>${unit}${kind}<br><code>${code}</code></figcaption></figure>`
  }
  const section = async ({ title, codes }: { title: string; codes: string[] }) => {
    const figures = await Promise.all(codes.map(figure))
    return `<h2>${title}</h2>\n<section>${figures.join('\n')}</section>`
  }
  const sections = async (lists: { title: string; codes: string[] }[]) =>
    (await Promise.all(lists.map(section))).join('\n')
  return htmlPage(
    '演示追溯码',
    `<h1>生产入库</h1>
<p>核桃桃酥，规格 1箱:2盒:3袋。请从上到下逐个扫描；提交后刷新本页，即可得到下一箱的新码。</p>
${await sections(freshCarton(visit))}
<h1>销售出库与溯源查询</h1>
${await sections(stock)}`,
    `section { display: flex; flex-wrap: wrap; }
figure { width: 200px; margin: 0 48px 48px 0; text-align: center; }
code { font-size: 15px; }`,
  )
}
