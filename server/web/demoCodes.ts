import { toString as qrPicture } from 'qrcode'
import { makeCode } from '../../src/records/codeLayout'
import { CodeState } from '../../src/records/trace'
import { codeBatches, packLabel } from '../codes/printed'
import { demoCodes, openingCode } from '../company/goods'
import { company } from '../company/organisations'
import { warehouseName } from '../company/places'
import { productOf } from '../company/products'
import { settings } from '../company/settings'
import type { CallContext } from '../handlers'
import { ledger } from '../scans/ledger'
import { groupBy, stock, stockWhere } from '../stock'
import { materialOf } from '../stock/items'
import { stockCode, stockLabels } from '../stock/labels'
import { labelled } from '../stock/materialScans'
import type { World } from '../world'
import { escaped, htmlPage } from './webPages'

const PRODUCT = 1001
const BOXES = 2
const BAGS = 3

interface Group {
  title: string
  codes: [name: string, code: string][]
}

/** Returns the codes of the first carton not yet collected, in scanning order. */
function freshCarton(world: World): Group[] {
  const code = (Level: number, serial: number) => makeCode({ ProductNum: PRODUCT, Level, serial })
  let carton = 1
  while (ledger(world)[code(3, carton)]) carton++
  const boxes = Array.from({ length: BOXES }, (_, index): Group => {
    const box = (carton - 1) * BOXES + index + 1
    const bags = Array.from({ length: BAGS }, (_, bag): [string, string] => [
      '袋',
      code(1, (box - 1) * BAGS + bag + 1),
    ])
    return { title: `第${index + 1}盒`, codes: [...bags, ['盒', code(2, box)]] }
  })
  return [...boxes, { title: '整箱', codes: [['箱', code(3, carton)]] }]
}

const shipping: Group[] = [
  { title: '销售单需要的2盒', codes: demoCodes.boxes.map((code) => ['盒', code]) },
  {
    title: '另一客户的2盒和2袋',
    codes: [
      ...[0, 1].map((box): [string, string] => ['盒', openingCode(0, 3, 2, box)]),
      ...[0, 1].map((bag): [string, string] => ['袋', openingCode(3, 0, 1, bag)]),
    ],
  },
  {
    title: '不能发货的',
    codes: [
      ['其他产品', demoCodes.otherProduct],
      ['没有入库', demoCodes.unknown],
      ['质检锁定', demoCodes.locked],
    ],
  },
]

const returning: Group[] = [
  { title: '退货单需要的2袋', codes: demoCodes.soldBags.map((code) => ['袋', code]) },
  { title: '不能退货的', codes: [['没有售出', openingCode(3, 0, 1)]] },
]

const withDealers: Group[] = [
  {
    title: '各级经销商手中的',
    codes: demoCodes.withDealers.map((code, index) => [`${index + 1}级经销商`, code]),
  },
]

const appliedFor: Group[] = [
  {
    title: '清河生产基地“成品库”中的',
    codes: demoCodes.inNamesake.map((code, index) => [index < 2 ? '盒' : '箱', code]),
  },
]

/** Returns three material packages per warehouse. The last code is in lower case, as read by some phones. */
function materialPackages(world: World): Group[] {
  const packages = [...labelled(world)].flatMap(([code, { StorageID }]) => {
    const line = stock(world).find(({ ID }) => ID === StorageID)
    return line ? { code, line } : []
  })
  return groupBy(packages, ({ line }) => line.WarehouseID).map((there) => ({
    title: escaped(warehouseName(world, there[0].line.WarehouseID)),
    codes: there
      .slice(0, 3)
      .map(({ code, line }, index) => [
        escaped(materialOf(world, line.ItemID).ItemName),
        index === 2 ? code.toLowerCase() : code,
      ]),
  }))
}

/** Returns a batch of a material that comes in packages of three, and one of another material. */
const materialBatches = (world: World): Group => ({
  title: '原配料批次',
  codes: ['玫瑰酱', '核桃仁'].flatMap((name) =>
    stockWhere(world, { ItemSource: 'StorageItem' })
      .filter(({ ItemID }) => materialOf(world, ItemID).ItemName === name)
      .slice(0, 1)
      .map((line): [string, string] => [name, stockCode('is', line)]),
  ),
})

const lookUps = (world: World, labels = stockLabels(world)): Group[] => [
  {
    title: '产品',
    codes: [
      ['一箱', demoCodes.carton],
      ['一箱', demoCodes.sold],
      ['托盘', ledger(world)[demoCodes.otherProduct].Stack],
    ],
  },
  {
    title: '库存批次',
    codes: [
      ['成品批次', labels.goods],
      ['原料批次', labels.material],
      ['线边仓', labels.line],
    ],
  },
]

/** Returns the first codes of the latest orders, newest first. */
const ordered = (world: World): Group[] =>
  codeBatches(world)
    .filter(({ orderedAt }) => orderedAt > 0)
    .slice(0, 4)
    .map(({ Name, codes }) => ({
      title: escaped(Name),
      codes: [...codes]
        .slice(0, 4)
        .map(([code, { Level }]) => [Level ? `${Level}级码` : '追溯码', code]),
    }))

/** Returns the packs from the printing house. Each large pack is followed by one of its bags. */
const packsOfBags = (world: World): Group[] =>
  codeBatches(world).flatMap(({ packs, codes }) => {
    if (!packs) return []
    const [[, { ProductNum }]] = codes
    return {
      title: escaped(productOf(world, ProductNum).Name),
      codes: [...packs].flatMap(([name, bags]): Group['codes'] => {
        const label = name.replace(packLabel(ProductNum, ''), '')
        const state = bags.every((code) => ledger(world)[code]) ? '，已售' : ''
        if (label.includes('-')) return [[`中包${state}`, label]]
        return [
          [`大包${state}`, label],
          ['小包', bags[0]],
        ]
      }),
    }
  })

const CHANNEL = 'stand-in scanner'

/** Script added to the app. Types the codes that are clicked on this page, like a keyboard scanner. */
export const scannerScript = `new BroadcastChannel('${CHANNEL}').onmessage = ({ data }) => {
  for (const key of [...data, 'Enter'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
}`

const script = `const scanner = new BroadcastChannel('${CHANNEL}')
document.onclick = (event) => {
  const code = event.target.closest('summary')?.parentElement
  if (!code) return
  if (code.open) event.preventDefault()
  scanner.postMessage(code.dataset.text)
}`

const unlock = `<button onclick="fetch('control', { method: 'POST', body: '{&quot;settings&quot;:{&quot;QualityLock&quot;:&quot;0&quot;}}' }).then(() => location.reload())">解除质检锁定</button>`

// Show one QR code at a time, as a camera reads any code it sees.
const style = `main { max-width: 800px; }
section { display: flex; flex-wrap: wrap; }
section div { width: 250px; margin-right: 16px; }
h2 { margin: 28px 0 0; }
h3 { margin: 8px 0; font-size: 16px; }
p { margin: 4px 0; }
summary { display: flex; justify-content: space-between; margin-bottom: 6px; padding: 7px 10px; background: #f2f3f5; border-radius: 8px; cursor: pointer; }
summary:hover { background: #e2e8f0; }
[open] summary { color: #fff; background: #1060c9; }
code { font-size: 15px; }
button { font: inherit; }
svg { position: fixed; top: 24px; right: 24px; width: 360px; }
@media (max-width: 1220px) {
  body { padding-bottom: 280px; }
  section div { flex: 1 1 250px; }
  svg { top: auto; right: 0; bottom: 0; width: 100%; height: 280px; background: #fff; border-top: 1px solid #dcdee0; }
}`

/** Returns a page with trace codes to scan from the screen, or to click. */
export async function demoCodesPage({ world, origin }: CallContext): Promise<string> {
  const item = async ([name, code]: [string, string], index: number) => {
    // Every second code is shown as a URL, as on real packages.
    const address = `${origin}/t/${company(world).StoreNum}?c=${code}`
    const text = index % 2 === 1 ? address : code
    const picture = await qrPicture(text, { type: 'svg', margin: 4 })
    const state = ledger(world)[code]?.Status === CodeState.sold ? '，已售' : ''
    return `<details name="code" data-text="${text}"><summary>${name}${state} <code>${code}</code></summary>${picture}<a href="${address}" target="_blank">像消费者一样查验</a></details>`
  }
  const section = async (groups: Group[]) => {
    const lists = groups.map(async ({ title, codes }) => {
      const items = await Promise.all(codes.map(item))
      return `<div><h3>${title}</h3>${items.join('\n')}</div>`
    })
    return `<section>${(await Promise.all(lists)).join('\n')}</section>`
  }
  const isLocked = settings(world).QualityLock === '1'
  return htmlPage(
    '演示追溯码',
    `<main>
<p>点一个码，它的二维码单独显示，可用摄像头或扫码枪扫描；本浏览器中打开的应用也会直接收到它，就像用扫码枪扫了一样。重启演示服务后，库存恢复原样。</p>
<h2>生产采集</h2>
<p>在应用中同步“核桃桃酥”的线上任务，再从第1盒到整箱逐个点击。提交后刷新本页，即可得到下一箱的新码。</p>
${await section(freshCarton(world))}
<h2>销售采集</h2>
<p>在应用中同步只要2盒核桃桃酥的线上任务；再同步蜀山区客户的两个任务，就能用“批量操作”一起采集。同步为批次采集任务的，扫该批次的任一码即可填写数量。质检锁定的码会留作销售异常码，${isLocked ? `${unlock} 后可再次提交` : '现已解除锁定，可再次提交'}。</p>
${await section(shipping)}
<h2>码激活售出</h2>
<p>印刷厂把包装袋打成大包和中包，每个大包装一箱的袋子。在应用的“码激活售出”中扫包码或小包码，袋中的产品即入库并售出。各产品的包码相同，请先选择产品。</p>
${await section(packsOfBags(world))}
<h2>退货采集</h2>
<p>在应用中同步只要2袋绿豆饼的线上退货任务。提交后，它们回到库房，可以再次销售。</p>
${await section(returning)}
<h2>混扫批量退、混扫批量调货</h2>
<p>每箱由一级经销商持有，逐级退回本企业，再入库或销售给所选客户。</p>
${await section(withDealers)}
<h2>产品调拨申请</h2>
<p>以 jituan-liangdi 登录，向清河生产基地的“成品库”申请2盒和1箱核桃桃酥；jituan-cangguan 和 jituan-caiwu 先后审核，再由 jituan-cangguan 按单扫码调拨。</p>
${await section(appliedFor)}
<h2>物料扫码盘点、报损、调拨和线边仓领料</h2>
<p>盘点、报损和调拨扫物料码，一次调拨可扫多个库房的物料；线边仓领料扫批次码，玫瑰酱每盒3瓶。</p>
${await section([...materialPackages(world), materialBatches(world)])}
<h2>溯源查询</h2>
${await section(lookUps(world))}
<h2>自助申码</h2>
<p>在应用的“申码记录”中申领追溯码，再刷新本页，即可在此看到它们。</p>
${await section(ordered(world))}
</main>
<script>${script}</script>`,
    style,
  )
}
