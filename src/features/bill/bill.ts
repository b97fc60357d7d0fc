import { computed, ref } from 'vue'
import type { Fact } from '@/components/Facts.vue'
import { useAccount } from '@/features/money/account'
import type { Balance } from '@/features/money/refund'
import {
  agreeAnew,
  noTerms,
  type SettlementWords,
  saleWords,
  settle,
  type Terms,
  usualTerms,
} from '@/features/money/settlement'
import type { Share } from '@/features/stock/allocation'
import type { AccountNamed, SettlementOrder } from '@/records/settlements'
import { agrees, toast } from '@/screen'
import { type FormOptions, useForm } from '@/utils/form'
import { moneyText } from '@/utils/QLib/money'
import { GetSysConfigValues } from '@/utils/QLib/settings'
import type { LinesOf } from '@/utils/recordLines'
import { type BillLine, changeable, refuseCount, shareOut, sharesOf, totalOf } from './lines'

interface Parts<Row> {
  lines: BillLine<Row>[]
  terms: Terms
}

/** The fields of a bill: its own, and those that all bills have. */
type BillFields<Row, Head> = Head & Parts<Row>

/** Company settings by their keys; those that the company hasn't set are missing. */
type Settings = Record<string, string>

type Options<Row, Head> = FormOptions<BillFields<Row, Head>>
type Checks = ReturnType<NonNullable<FormOptions<object>['checks']>>

/**
 * What makes a bill different from the others. `BillPage` shows it. To begin with, copy
 * `pages/Sale/CreateSaleBill.vue` (goods with their batches, free or of an order) or
 * `pages/Supply/CreatePurchasebill.vue` (lines with a form of their own, credit in the confirmation).
 */
interface Bill<Row, Head extends object>
  extends Pick<
    Options<Row, Head>,
    'confirm' | 'files' | 'saving' | 'saved' | 'closeAfter' | 'listPage'
  > {
  /** The fields that only this bill has, as they are at first. */
  head: Head
  /** Keys of the company's settings that the bill goes by. */
  settings?: string[]
  /** Reads what the bill begins with, such as the lines of an order. */
  load?: (settings: Settings) => Promise<Partial<BillFields<Row, Head>>>
  /** Over the lines, in place of them while there are none, and on the button to `share`. */
  texts: { list: string; none: string; share?: string }
  /** What its amounts are called; as on a sale when absent. */
  words?: SettlementWords
  /** The bill sends the name alone of the account that pays or is paid, not its id. */
  namesAccountOnly?: boolean
  /** The bill is stored already: others may change it while this user does. */
  isStored?: boolean
  /** Lets the user choose a new line. Without it, the lines are given. */
  add?: () => unknown
  /** Whether a line can be taken off; when absent, any line can where the user chooses the lines. */
  removable?: (line: BillLine<Row>) => boolean
  /** What can be typed in a line. */
  typed?: (line: BillLine<Row>) => ('count' | 'price' | 'remark')[]
  /** Why a line can't have a count; by the rules of `lines` when absent. */
  refuse?: (line: BillLine<Row>, count: number) => string | false
  /** What a line tells beside what is typed. */
  facts?: (line: BillLine<Row>) => Record<string, Fact>
  /** The papers of a line, by what they are called. */
  documents?: (line: BillLine<Row>) => Record<string, string | undefined>
  /** Changes a line that has a form of its own. */
  edit?: (line: BillLine<Row>) => unknown
  /** What the user fills in there beside count, price and remark: by it, changes of colleagues are found. */
  told?: (line: BillLine<Row>) => unknown
  /** Lets the user say from which batches a line comes. Its count follows from them. */
  share?: (line: BillLine<Row>) => Promise<Share[] | undefined>
  /** Whether the goods leave by hand: then each line needs its batches, where there is `share`. */
  isByHand?: (fields: BillFields<Row, Head>) => boolean
  /** What the lines cost together; the exact sum when absent. */
  total?: (lines: BillLine<Row>[]) => number
  /** Whether money moves with the bill, as it does when absent. */
  settles?: (settings: Settings, fields: BillFields<Row, Head>) => boolean
  /** How the money stands for the sale whose goods come back. */
  sale?: () => Balance | undefined
  /** The bill's own checks, after the one that there are lines. */
  checks?: (fields: BillFields<Row, Head>, settings: Settings) => Checks
  save: (
    fields: BillFields<Row, Head>,
    settlement: SettlementOrder & AccountNamed,
  ) => Promise<unknown>
}

/** The customer or supplier of a bill. */
function partyOf(head: object) {
  const { Saler, Customer, Supplier }: Record<string, string> = { ...head }
  return Saler || Customer || Supplier || ''
}

/** A bill that is being made, and the one way to send it. */
export function useBill<Row, Head extends object>(bill: Bill<Row, Head>) {
  type Fields = BillFields<Row, Head>
  const {
    refuse = refuseCount,
    removable = () => !!bill.add,
    total = totalOf,
    isByHand = () => true,
    words = saleWords,
  } = bill

  const settings = ref<Settings>({})
  const account = useAccount(words.account, bill.namesAccountOnly)
  const isSettled = computed(
    (): boolean => bill.settles?.(settings.value, form.fields.value as Fields) ?? true,
  )

  /** What a bill comes to; where that is nothing, the names of its goods. */
  const contentOf = (lines: BillLine<Row>[]) =>
    total(lines) ? moneyText(total(lines)) : lines.map(({ name }) => name).join('、')

  const settlementOf = ({ lines, terms }: Parts<Row>): SettlementOrder =>
    isSettled.value ? settle(total(lines), terms, bill.sale?.()) : settle(0, noTerms)

  const needsBatches = (line: BillLine<Row>, fields: Fields) =>
    !!bill.share && isByHand(fields) && !sharesOf(line)

  /** Nothing can be typed, let alone sent, before it is known how the company settles. */
  async function load(): Promise<Partial<Fields>> {
    settings.value = await GetSysConfigValues(bill.settings ?? [])
    const chosen = isSettled.value && (await account.read())
    const given: Partial<Parts<Row>> = (await bill.load?.(settings.value)) ?? {}
    const terms = { ...usualTerms(total(given.lines ?? []), bill.sale?.()), ...chosen }
    return { terms, ...given } as Partial<Fields>
  }

  const form = useForm<Fields>({ ...bill.head, lines: [], terms: noTerms } as Fields, {
    ...bill,
    load,
    latest: !!bill.isStored && (async () => bill.load?.(settings.value)),
    lines: {
      lines(line: BillLine<Row>) {
        const told = changeable(line)
        return { ...told, sent: [told.sent, bill.told?.(line)] }
      },
    } as LinesOf<Fields>,
    about: (fields) => `${partyOf(fields)} ${contentOf(fields.lines)}`,
    checks(fields) {
      const { lines } = fields
      const isUncounted = (line: BillLine<Row>) => refuse(line, line.count ?? Number.NaN)
      const uncounted = lines.find(isUncounted)
      const unshared = lines.find((line) => needsBatches(line, fields))
      return [
        [lines.length, bill.texts.none, bill.add],
        ...(bill.checks?.(fields, settings.value) ?? []),
        [
          !uncounted,
          uncounted?.count
            ? `【${uncounted.name}】${isUncounted(uncounted)}`
            : `请填写【${uncounted?.name}】的数量`,
        ],
        [
          !unshared,
          `请配置产品[${unshared?.name}]的批次出库数量`,
          () => unshared && share(unshared),
        ],
      ]
    },
    async confirm(fields) {
      const answer = bill.confirm ? await bill.confirm(fields) : true
      if (!answer) return false
      // The answer may leave the whole sum on credit.
      const settled = settlementOf({ ...fields, ...(answer !== true && answer) })
      const [hasAccount, otherwise] = account.check(settled.PaymentAmount, settled)
      if (hasAccount) return answer
      toast.bad(otherwise)
    },
    save: (fields) =>
      bill.save(fields, {
        ...settlementOf(fields),
        ...account.named(fields.terms),
      }),
    hasWork: ({ lines }) => lines.length > 0,
  })

  const settlement = computed(() => settlementOf(form.fields.value))

  async function remove(line: BillLine<Row>) {
    // Only a line with a form of its own takes long to type again.
    const message = `确定删除此项目？\n【${line.name}】`
    if (bill.edit && !(await agrees({ message, danger: 'confirm' }))) return
    const { lines, terms } = form.fields.value
    lines.splice(lines.indexOf(line), 1)
    if (!lines.length) form.fields.value.terms = agreeAnew(terms)
  }

  async function share(line: BillLine<Row>) {
    const shares = await bill.share?.(line)
    if (shares) shareOut(line, shares)
  }

  /** Whether a line has a price at all. */
  const isPriced = (line: BillLine<Row>) =>
    line.price !== undefined || !!bill.typed?.(line).includes('price')

  return {
    ...bill,
    isPriced,
    refuse,
    removable,
    form,
    settings,
    words,
    account,
    isSettled,
    total: computed(() => total(form.fields.value.lines)),
    settlement,
    isByHand: computed(() => !!bill.share && isByHand(form.fields.value)),
    remove,
    share,
  }
}
