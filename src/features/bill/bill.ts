import { computed, ref } from 'vue'
import type { Fact } from '@/components/Facts.vue'
import { useAccount } from '@/features/money/account'
import { confirmAmounts } from '@/features/money/confirmation'
import type { Balance } from '@/features/money/refund'
import {
  initialTerms,
  noTerms,
  resetTerms,
  type SettlementWords,
  saleWords,
  settle,
  type Terms,
} from '@/features/money/settlement'
import type { Share } from '@/features/stock/allocation'
import type { AccountNamed, SettlementOrder } from '@/records/settlements'
import { agrees } from '@/screen'
import { $c } from '@/utils/amounts/exact'
import { quantitiesText } from '@/utils/amounts/quantity'
import { allHold, type Check } from '@/utils/forms/checks'
import { type FormOptions, useForm } from '@/utils/forms/form'
import type { LinesOf } from '@/utils/forms/recordLines'
import { moneyText } from '@/utils/QLib/money'
import { settingsIfKnown } from '@/utils/QLib/settings'
import {
  assignBatches,
  type BillLine,
  chosenBatches,
  countRefusal,
  recordLineOf,
  totalOf,
} from './lines'

interface Parts<Row> {
  lines: BillLine<Row>[]
  terms: Terms
}

/** A bill's own fields, and those that all bills have. */
type BillFields<Row, Head> = Head & Parts<Row>

/** Company settings by key. Those that the company hasn't set are missing. */
type Settings = Record<string, string>

type Options<Row, Head> = FormOptions<BillFields<Row, Head>>

/**
 * Defines a kind of bill, for `BillPage` to show. To start a new one, copy `pages/Sale/CreateSaleBill.vue`
 * (goods with their batches, free or of an order) or `pages/Supply/CreatePurchasebill.vue` (lines with a form
 * of their own, credit in the confirmation).
 */
interface Bill<Row, Head extends object>
  extends Pick<
    Options<Row, Head>,
    | 'confirm'
    | 'readFigures'
    | 'files'
    | 'choices'
    | 'isDecision'
    | 'saving'
    | 'onSaved'
    | 'closeAfter'
    | 'listPage'
  > {
  /** Initial values of the fields that only this bill has. */
  head: () => Head
  /** Keys of the company settings that the bill depends on. */
  settings?: string[]
  /** Loads initial values, such as the lines of an order. */
  load?: (settings: Settings) => Promise<Partial<BillFields<Row, Head>>>
  /**
   * Heading of the lines, text if there are none, message if the bill is then submitted (`none` by default), and
   * label of the button for `askBatches`.
   */
  texts: { list: string; none: string; refusal?: string; askBatches?: string }
  /** Labels of the amounts; those of a sale by default. */
  words?: SettlementWords
  /** The bill sends only the name of the account that pays or is paid, not its id. */
  namesAccountOnly?: boolean
  /** The bill is already stored, so that others may change it too. */
  isStored?: boolean
  /** Lets the user choose a new line. If absent, lines can't be added. */
  add?: () => unknown
  /** Whether a line can be removed. By default, all can if there is `add`. */
  removable?: (line: BillLine<Row>) => boolean
  /** The values of a line that can be typed. */
  editableFields?: (line: BillLine<Row>) => ('count' | 'price' | 'remark')[]
  /** Returns why a line can't have a count; `countRefusal` by default. */
  refuse?: (line: BillLine<Row>, count: number) => string | false
  /** Facts about a line, shown besides the typed values. */
  facts?: (line: BillLine<Row>) => Record<string, Fact>
  /** Pictures of a line's documents, by label. */
  documents?: (line: BillLine<Row>) => Record<string, string | undefined>
  /** Opens the line's own form. */
  edit?: (line: BillLine<Row>) => unknown
  /** What the user fills in there besides count, price and remark, to detect changes by colleagues. */
  otherInput?: (line: BillLine<Row>) => unknown
  /** Asks from which batches a line comes, which also sets its count. Undefined if cancelled. */
  askBatches?: (line: BillLine<Row>) => Promise<Share[] | undefined>
  /**
   * Whether the goods move by hand; true by default. Each line then needs batches, if there is `askBatches`.
   */
  isByHand?: (fields: BillFields<Row, Head>) => boolean
  /** Returns the price of all lines; `totalOf` by default. */
  total?: (lines: BillLine<Row>[]) => number
  /** Whether money moves with the bill; true by default. */
  settles?: (settings: Settings, fields: BillFields<Row, Head>) => boolean
  /** Returns the balance of the sale whose goods are returned. */
  saleBalance?: (fields: BillFields<Row, Head>) => Balance | undefined
  /** The bill's own checks, made once it has lines. */
  checks?: (fields: BillFields<Row, Head>, settings: Settings) => Check[]
  save: (
    fields: BillFields<Row, Head>,
    settlement: SettlementOrder & AccountNamed,
  ) => Promise<unknown>
}

/** Returns the customer or supplier of a bill, or an empty text. */
function partyOf(head: object) {
  const { Saler, Customer, Supplier }: Record<string, string> = { ...head }
  return Saler || Customer || Supplier || ''
}

/** Holds a bill that is being filled in, and submits it. */
export function useBill<Row, Head extends object>(bill: Bill<Row, Head>) {
  type Fields = BillFields<Row, Head>
  const {
    refuse = countRefusal,
    removable = () => !!bill.add,
    total = totalOf,
    isByHand = () => true,
    words = saleWords,
  } = bill

  const settings = ref<Settings>({})
  /** False if the servers refuse to tell some of the settings. */
  const areSettingsKnown = ref(true)
  const account = useAccount(words.account, bill.namesAccountOnly)
  const isSettled = computed(
    (): boolean => bill.settles?.(settings.value, form.fields.value as Fields) ?? true,
  )

  /** Describes a bill, so that users can find it in a list without sums. */
  const contentOf = (lines: BillLine<Row>[]) =>
    [total(lines) && moneyText(total(lines)), quantitiesText(lines)].filter(Boolean).join(' ')

  const settlementOf = (fields: Fields): SettlementOrder =>
    isSettled.value
      ? settle(total(fields.lines), fields.terms, bill.saleBalance?.(fields))
      : settle(0, noTerms)

  /**
   * Whether the user wants to submit this settlement. Only asks them if the company may settle at another time, or
   * if the total has fallen below the discount and credit that were typed.
   */
  async function confirmSettlement(fields: Fields, settled: SettlementOrder) {
    const typed = fields.terms
    const { TotalAmount, DiscountAmount, DebtAmount, PaymentAmount } = settled
    const taken = $c(typed.DiscountAmount).add(typed.DebtAmount).value
    if (isSettled.value && !areSettingsKnown.value && PaymentAmount)
      return agrees({
        message: `未能读取企业的结算设置，确认${words.payment} ${moneyText(PaymentAmount)}？`,
      })
    if (!isSettled.value || bill.saleBalance?.(fields) || taken <= TotalAmount) return true
    // All was put on credit before a discount was typed.
    if (typed.DebtAmount === TotalAmount) return true
    return confirmAmounts(TotalAmount, {
      [words.discount]: DiscountAmount,
      ...(words.credit && { [words.credit.debt]: DebtAmount }),
      [words.payment]: PaymentAmount,
    })
  }

  const needsBatches = (line: BillLine<Row>, fields: Fields) =>
    !!bill.askBatches && isByHand(fields) && !chosenBatches(line)

  /** Runs before the form can be used, as nothing can be typed until it's known how the company settles. */
  async function load(): Promise<Partial<Fields>> {
    const { value = {}, refusal } = await settingsIfKnown(bill.settings ?? [])
    areSettingsKnown.value = !refusal
    settings.value = value
    const [chosen, given = {}] = await Promise.all([
      isSettled.value && account.read(),
      bill.load?.(settings.value),
    ])
    const fields = { ...bill.head(), lines: [], ...given } as Fields
    const terms = { ...initialTerms(total(fields.lines), bill.saleBalance?.(fields)), ...chosen }
    return { terms, ...given } as Partial<Fields>
  }

  const form = useForm<Fields>(() => ({ ...bill.head(), lines: [], terms: noTerms }) as Fields, {
    ...bill,
    load,
    latest: !!bill.isStored && (async () => bill.load?.(settings.value)),
    lines: {
      lines(line: BillLine<Row>) {
        const recordLine = recordLineOf(line)
        return { ...recordLine, sent: [recordLine.sent, bill.otherInput?.(line)] }
      },
    } as LinesOf<Fields>,
    about: (fields) => `${partyOf(fields)} ${contentOf(fields.lines)}`,
    checks(fields) {
      const { lines } = fields
      const countProblemOf = (line: BillLine<Row>) => refuse(line, line.count ?? Number.NaN)
      const uncounted = lines.find(countProblemOf)
      const lineWithoutBatches = lines.find((line) => needsBatches(line, fields))
      return [
        [lines.length, bill.texts.refusal ?? bill.texts.none, bill.add],
        ...(bill.checks?.(fields, settings.value) ?? []),
        [
          !uncounted,
          uncounted?.count
            ? `【${uncounted.name}】${countProblemOf(uncounted)}`
            : `请填写【${uncounted?.name}】的数量`,
          uncounted && lines.indexOf(uncounted),
        ],
        [
          !lineWithoutBatches,
          `请配置产品[${lineWithoutBatches?.name}]的批次出库数量`,
          () => lineWithoutBatches && askBatches(lineWithoutBatches),
        ],
      ]
    },
    async confirm(fields) {
      const answer = bill.confirm ? await bill.confirm(fields) : true
      if (!answer) return false
      // The answer may put the whole sum on credit.
      const settled = settlementOf({ ...fields, ...(answer !== true && answer) })
      if (answer === true && !(await confirmSettlement(fields, settled))) return false
      const accountCheck = account.check(settled.PaymentAmount, fields.terms)
      if (await allHold([accountCheck], form.frame.value?.$el)) return answer
    },
    save: (fields) =>
      bill.save(fields, {
        ...settlementOf(fields),
        ...account.forBill(fields.terms),
      }),
  })

  const settlement = computed(() => settlementOf(form.fields.value))

  async function remove(line: BillLine<Row>) {
    // Ask only for lines with a form of their own, as others are quickly typed again.
    const message = `确定删除此项目？\n【${line.name}】`
    if (bill.edit && !(await agrees({ message, danger: 'confirm' }))) return
    const { lines, terms } = form.fields.value
    lines.splice(lines.indexOf(line), 1)
    if (!lines.length) form.fields.value.terms = resetTerms(terms)
  }

  async function askBatches(line: BillLine<Row>) {
    const shares = await bill.askBatches?.(line)
    if (shares) assignBatches(line, shares)
  }

  /** Whether a line has a price, or a field for one. */
  const isPriced = (line: BillLine<Row>) =>
    line.price !== undefined || !!bill.editableFields?.(line).includes('price')

  return {
    ...bill,
    isPriced,
    refuse,
    removable,
    form,
    settings,
    areSettingsKnown,
    words,
    account,
    isSettled,
    total: computed(() => total(form.fields.value.lines)),
    settlement,
    isByHand: computed(() => !!bill.askBatches && isByHand(form.fields.value)),
    remove,
    askBatches,
  }
}
