// The texts and buttons of each page on the ATM's screen.
import { groupDigits } from '#common/texts/numbers.ts'
import type { BankFace } from '../draw/games/bank.ts'
import { formatDollars } from '../rules/money.ts'
import type { Bank } from './bank.ts'
import { codeRows } from './code.ts'
import { CAGE_COINS, type CageOrder, COIN_CHAINS, minutesToPay, openOrderText, orderStatusText } from './orders.ts'
import { CAGE_AMOUNTS, chipSats, SATS_PER_CHIP_DOLLAR } from './pot.ts'
import { placesText } from './price.ts'

const CHIPS_NOTE = "Chips are for play only. They can't be cashed out, sent or sold."
const TERMS = "I'm 21 or older and not in Washington State."

export type AtmPage =
  | 'main'
  | 'cash'
  | 'msg'
  | 'coins'
  | 'terms'
  | 'amounts'
  | 'confirm'
  | 'paying'
  | 'done'
  | 'zamounts'
  | 'zfrom'
  | 'zpay'
  | 'pot'

/** What the machine shows, and what the player has chosen there so far. */
export interface AtmState {
  readonly page: AtmPage
  /** Dollars. */
  readonly amount: number
  /**
   * A message for the page. `msg` shows it as its only line; `done`, `zfrom` and `zpay` put it in
   * place of their usual text when it isn't empty.
   */
  readonly note: string
  /** Whether the order's address is shown as a code to scan. */
  readonly isCode: boolean
  /** Dollars in chips that the player holds. */
  readonly chips: number
}

type BankButton = BankFace['buttons'][number]
/**
 * The order of these places gives the arguments of `buttons` their meaning: the first entry takes
 * the first place, and so on. Entries beyond the fourth are dropped.
 */
const PLACES = [
  ['l', 0],
  ['l', 1],
  ['r', 0],
  ['r', 1],
] as const
/** Up to four buttons in this order: upper left, lower left, upper right, lower right. Null leaves a place empty. */
const buttons = (...all: readonly (readonly [label: string, id: string, dim?: boolean] | null)[]): BankButton[] =>
  PLACES.flatMap(([side, row], at) => {
    // A null or absent entry becomes an empty array, so its label and id are undefined and the
    // place stays free without moving the others. In `buttons(null, ['MORE', 'main'], null,
    // done)`, MORE is at the lower left and DONE at the lower right.
    const [label, id, dim = false] = all[at] ?? []
    return label && id ? [{ side, row, label, id, dim }] : []
  })
/**
 * The amount is appended to the id, so 20 dollars with "amt" gives "amt20". The prefix tells a
 * payment from the wallet from one in another coin, "zamt20".
 */
const amounts = (id: string) =>
  buttons(...CAGE_AMOUNTS.map((dollars) => [formatDollars(dollars), id + dollars] as const))
/**
 * The id of the button is the name of the page to go back to, which the type checks.
 */
const back = (to: AtmPage) => ['BACK', to] as const
const done = ['DONE', 'done'] as const

/**
 * One function for each page, which derives the whole face from the state and the bank and changes
 * neither. The type demands an entry for every `AtmPage`. The functions may use constants declared
 * further down, because they run only when `atmFace` calls them.
 */
const FACES: Readonly<Record<AtmPage, (state: AtmState, bank: Bank) => BankFace>> = {
  // Buying is left out when the bank doesn't sell, and the pot when there are no seats. Their
  // places stay empty, so DONE doesn't move.
  main: ({ chips }, bank) => ({
    title: 'WELCOME',
    lines: ['Your chips', formatDollars(chips)],
    buttons: buttons(
      ['PLAY CHIPS', 'play'],
      bank.sells ? ['BUY CHIPS', 'buy'] : null,
      bank.seats.length ? ['THE POT', 'pot'] : null,
      done,
    ),
    small: CHIPS_NOTE,
  }),
  cash: ({ amount }) => ({
    title: 'TAKE YOUR CASH',
    lines: [`${formatDollars(amount)} in play chips`, 'from the tray'],
    buttons: buttons(null, ['MORE', 'main'], null, done),
    small: CHIPS_NOTE,
  }),
  msg: ({ note }) => ({
    title: 'VELMORA BANK',
    lines: [note],
    buttons: buttons(null, null, null, back('main')),
    small: CHIPS_NOTE,
  }),
  terms: () => ({
    title: 'BEFORE YOU BUY',
    lines: [`${TERMS} Chips can't be cashed out, sent or sold.`],
    buttons: buttons(null, ['I AGREE', 'agree'], null, back('main')),
  }),
  // BSV is never dimmed here. The other coins are dimmed unless the partner lists them, which
  // includes the time when `coins` is still missing. BSV takes the first place, so three more
  // coins fit.
  coins: (_, { partner }) => ({
    title: 'PAY WITH',
    lines: ['BSV from your wallet,', 'or SOL, HYPE or BELLS', 'through Zorta Pay'],
    buttons: buttons(
      ['BSV', 'coinBSV'],
      ...CAGE_COINS.map((coin) => [coin, `coin${coin}`, !partner.coins?.includes(coin)] as const),
    ),
    small: 'Zorta turns the coin into BSV in your wallet, and your wallet buys the chips from the pot. Red key: back.',
  }),
  // A `spendable` of null means that the wallet's sum isn't known. It gives an empty line, which
  // `atmFace` takes out, rather than a sum of 0.
  amounts: (_, { isFree, spendable }) => ({
    title: 'BUY CHIPS',
    lines: isFree
      ? ['On the house for #0, #1 and #2']
      : [`${SATS_PER_CHIP_DOLLAR} sats a dollar`, spendable === null ? '' : `Wallet: ${groupDigits(spendable)} sats`],
    buttons: amounts('amt'),
    small: isFree
      ? CHIPS_NOTE
      : "What you pay goes into the casino's pot, which only #1 and #2 together can open. Not refunded. Red key: back.",
  }),
  // PAY stays dim until the bank has been read.
  confirm: ({ amount }, bank) => ({
    title: 'CONFIRM',
    lines: [
      `Pay ${groupDigits(chipSats(amount))} sats`,
      `for ${formatDollars(amount)} in chips?`,
      'Into the casino pot. Not refunded.',
    ],
    buttons: buttons(null, ['PAY', 'pay', !bank.isRead], null, back('amounts')),
    small: 'Green key: pay. Red key: back.',
  }),
  paying: (_, { partner }) => ({
    title: 'ONE MOMENT',
    lines: [partner.isBusy ? 'Asking Zorta' : 'Paying from your wallet'],
    buttons: [],
  }),
  done: ({ amount, note }) => ({
    title: 'THANK YOU',
    lines: [note || `${formatDollars(amount)} in chips. Good luck.`],
    buttons: buttons(null, ['MORE', 'main'], null, done),
    small: CHIPS_NOTE,
  }),
  zamounts: (_, { partner, isFree }) => ({
    title: `PAY IN ${partner.coin}`,
    lines: CAGE_AMOUNTS.map((dollars) => {
      // While there is no price for an amount, its line shows dots, but its button is there all
      // the same.
      const price = partner.price(dollars)
      return `${formatDollars(dollars)}  ${price ? placesText(price, partner.coin) : '...'}`
    }),
    buttons: amounts('zamt'),
    small: isFree
      ? 'Chips are on the house for you. This pays anyway, to try Zorta. Red key: back.'
      : "Into the casino's pot. Not refunded. Red key: back.",
  }),
  zfrom: ({ note }, { partner }) => ({
    title: 'PAY FROM',
    lines: [note || `Copy the ${COIN_CHAINS[partner.coin]} address you pay from, then press paste.`],
    buttons: buttons(null, ['PASTE', 'zpaste'], null, back('zamounts')),
    small: 'Zorta refunds that address if the swap fails.',
  }),
  // The order can be gone while this page is still chosen, so the page needs a face without one.
  zpay: (state, bank) => (bank.partner.order ? orderFace(bank.partner.order, state, bank) : NOTHING_UNDER_WAY),
  // Shows the pot, the planned release and who has signed it. SIGN appears only when `toSign` has
  // entries, and is dim while the bank is busy.
  pot: (_, { pot, toSign, isBusy }) => {
    // Until the pot has been read, it shows as 0 sats with nothing to release.
    const { total = 0, plan = null } = pot ?? {}
    // Seats count from 0 in the plan and from 1 on the screen: `[0, 1]` becomes "1 and #2", and
    // the line reads "Signed by #1 and #2". No signatures give an empty text and so no line. The
    // entries of `toSign` are shown as they come, without adding one.
    const signed = plan?.signed.map((seat) => seat + 1).join(' and #')
    return {
      title: "THE CASINO'S POT",
      lines: [
        `${groupDigits(total)} sats in it`,
        plan ? `A release pays ${groupDigits(plan.pay)}: half to #1, half to #2` : 'Nothing to release',
        signed ? `Signed by #${signed}` : '',
      ],
      buttons: buttons(
        null,
        toSign.length ? [`SIGN AS #${toSign.join(' #')}`, 'sign', isBusy] : null,
        null,
        back('main'),
      ),
    }
  },
}

/**
 * Built once, when the module loads, so it must stay below `buttons` and `PLACES`.
 */
const NOTHING_UNDER_WAY: BankFace = {
  title: 'VELMORA BANK',
  lines: ['Nothing under way.'],
  buttons: buttons(null, null, null, back('main')),
}

/**
 * Short texts for some states of an order. A state that isn't here falls back to `openOrderText`.
 */
const SHORT_STATES: Readonly<Record<string, string>> = {
  seen: 'Seen, swapping',
  completed: 'Paid, buying chips',
  held: 'Held at Zorta',
}

/**
 * Draws an order in one of three stages: over, with time left to pay, or in between, when the
 * payment is no longer asked for but the order isn't over.
 */
function orderFace(order: CageOrder, { isCode, note }: AtmState, { partner }: Bank): BankFace {
  const { payWith, amount, payTo, status, done: isOver } = order
  // Null means that there is nothing to pay now. That hides the amount, the code and the copy
  // button together.
  const minutes = minutesToPay(order)
  // The lower right button in both views of the order: DONE when it is over, CALL OFF while it
  // waits for the payment, and otherwise BACK, which leaves the order as it is.
  const way = isOver
    ? (['DONE', 'zdone'] as const)
    : status === 'waiting'
      ? (['CALL OFF', 'zcancel', partner.isBusy] as const)
      : back('main')
  // `isCode` may still be set when the time to pay has ended. The second check then leads back to
  // the words, so a code that should no longer be paid isn't shown.
  if (isCode && minutes !== null)
    return {
      title: 'SCAN TO PAY',
      lines: [],
      code: codeRows(payTo),
      buttons: buttons(null, ['WORDS', 'zcode'], null, way),
    }
  // While payment is awaited, the last line takes the player's note first, then the partner's,
  // then "Waiting". Later, the partner's note goes before the text for the status. BUY CHIPS
  // appears only between the completed swap and the end of the order.
  return {
    title: `PAY ${payWith}`,
    lines: isOver
      ? [orderStatusText(order)]
      : minutes === null
        ? [partner.note || SHORT_STATES[status] || openOrderText(order)]
        : ['Send exactly', `${amount} ${payWith}`, `within ${minutes} min`, note || partner.note || 'Waiting'],
    buttons: buttons(
      minutes === null ? null : ['CODE', 'zcode'],
      minutes === null ? null : ['COPY', 'zcopy'],
      status === 'completed' && !isOver ? ['BUY CHIPS', 'zbuy', partner.isBusy] : null,
      way,
    ),
    small: `${minutes === null ? '' : `On ${COIN_CHAINS[payWith]}. Scan the code or copy the address. `}Your chips come out of the tray when Zorta has paid.`,
  }
}

/** What the ATM's screen shows now, without empty lines. */
export function atmFace(state: AtmState, bank: Bank): BankFace {
  // The page alone picks the function, so a change of page needs no other step to change the
  // screen.
  const face = FACES[state.page](state, bank)
  // Pages may use '' for a line that doesn't apply. The face is copied rather than changed,
  // because `NOTHING_UNDER_WAY` is one object shared by all calls.
  return { ...face, lines: face.lines.filter(Boolean) }
}
