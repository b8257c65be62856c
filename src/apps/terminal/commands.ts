// The terminal's commands. Each has a name, a line for the help text, and a function that runs it.
import type { AppEntry } from '#apps/app.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson } from '#common/json.ts'
import { request } from '#common/request.ts'
import { count, listOf, number, orNull, readAs, record, words } from '#common/shape.ts'
import { agoText } from '#common/texts/ages.ts'
import { formatBsv, formatUsd } from '#common/texts/money.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { satsOf } from '#common/texts/typed-money.ts'
import { addressMeant } from '#people/address-meant.ts'
import { alreadyPaid, payOnce } from '#people/paying/pay-once.ts'
import { listInstalledTods } from '#people/sites/tods.ts'
import { askReader } from '#reader/answer.ts'

/** A part of an answer: plain text, or a word that runs a command when pressed. */
type Piece = string | { readonly word: string; readonly types: string }

/**
 * One line of a command's answer. Commands return lines when they succeed, and throw a `Failure`
 * when they can't do what was asked.
 */
export interface Line {
  readonly label?: string
  readonly text: readonly Piece[]
  readonly tone?: 'quiet' | 'bad' | 'good' | 'rise' | 'fall'
}

export interface TerminalDesk {
  /** Everything that can be opened here. */
  apps: () => readonly AppEntry[]
  /** Opens an app by its id. Returns false if there is nothing to open. */
  openApp: (id: string) => boolean
  /**
   * Resolves to whether the user agreed. `pay` sends nothing unless this is true.
   */
  ask: (question: { title: string; detail: string; danger?: boolean }) => Promise<boolean>
}

interface Command {
  /**
   * Must be in lower case, since `completions` compares it with text that it has put in lower
   * case.
   */
  readonly name: string
  /** What follows the name: "<amount> <to>". */
  readonly takes?: string
  readonly about: string
  /**
   * Gets what was typed after the name. Some commands answer at once and others with a promise, so
   * an error may be thrown directly or come as a rejection; a caller has to handle both.
   */
  readonly run: (given: string, desk: TerminalDesk) => Promise<readonly Line[]> | readonly Line[]
}

const say = (text: string, tone?: Line['tone']): Line => ({ text: [text], ...(tone && { tone }) })
const told = (label: string, ...text: Piece[]): Line => ({ label, text })

const Person = record({ address: orNull(words), name: orNull(words), handle: orNull(words), number: orNull(count) })
/**
 * The encoding is needed for numbers: in "#12", a bare # would begin the URL's fragment, and the
 * reader would never get the rest.
 */
const readPerson = (who: string) => askReader(`/api/resolve/${encodeURIComponent(who)}`, Person)

/**
 * Takes a path that begins with a slash. The result is unchecked JSON, which the caller must read
 * with a shape.
 */
async function explorerAt(path: string): Promise<unknown> {
  const answer = await request(`${hosts.explorer}/v1/bsv/main${path}`)
  if (!answer.ok) throw new Failure('busy', `The explorer answered ${answer.status}.`)
  return parseJson(await answer.text())
}

const Price = record({ usd: number, change24h: orNull(number), line: listOf(number) })
const Tip = record({ blocks: count })
const Block = record({ height: count, time: count, txcount: count })

/**
 * Takes two requests, one for the height of the chain and one for the block at that height. If
 * either answer does not fit its shape, the same failure is thrown.
 */
async function newestBlock() {
  const tip = readAs(Tip, await explorerAt('/chain/info'))
  const block = tip && readAs(Block, await explorerAt(`/block/height/${tip.blocks}`))
  if (!block) throw new Failure('busy', 'The explorer gave no block.')
  return block
}

/**
 * Reads how much to pay, and to whom: "0.1 BSV ann", "5000 sats to $ann" or "0.1 1Abc…". Returns null for any other
 * text.
 */
export function readPayment(given: string): { sats: number; to: string } | null {
  // "5000 sats to #12" splits into 5000, sats and #12. In "0.1 ann" the unit is missing, so the
  // amount is in BSV. Text that does not match leaves the amount and the recipient empty, which
  // leads to null below.
  const [, amount = '', unit = 'bsv', to = ''] =
    /^([\d.,']+)\s*(bsv|sats?)?\s+(?:to\s+)?(\S+)$/i.exec(given.trim()) ?? []
  const sats = satsOf(amount, /^sat/i.test(unit) ? 'sats' : 'bsv', 0)
  // An amount of zero is no payment, so "0 ann" gives null like any text that can't be read.
  return sats > 0 && to ? { sats, to } : null
}

/** Finds the app that is meant: by its id or name, or else by the beginning of its name. */
export function appMeant(apps: readonly AppEntry[], given: string): AppEntry | undefined {
  const name = given.trim().toLowerCase()
  // Every name starts with an empty string, so without this check a bare "open" would open the
  // first app in the list.
  if (!name) return undefined
  // The whole list is searched for an exact match before any beginning counts, so an app can't be
  // hidden by an earlier one with a longer name. Small apps are found without their prefix:
  // "tea-timer" matches the id "tod:tea-timer".
  return (
    apps.find((app) => app.id === name || app.id === `tod:${name}` || app.name.toLowerCase() === name) ??
    apps.find((app) => app.name.toLowerCase().startsWith(name))
  )
}

/**
 * Ordered from low to high, because `barsOf` uses the height as an index. Each bar must be a
 * single UTF-16 unit for that to work.
 */
const BARS = '▁▂▃▄▅▆▇█'

/** Draws values as a row of bars: "▁█▅▁". */
export function barsOf(values: readonly number[]): string {
  const least = Math.min(...values)
  const most = Math.max(...values)
  // The distance between two neighbouring bars. For 20, 34 and 26 it is 14 / 7 = 2, which gives
  // the indexes 0, 7 and 3. If all values are equal it would be 0, and 0 / 0 has no bar; with 1
  // instead, they are all drawn as the lowest.
  const step = (most - least) / (BARS.length - 1) || 1
  return values.map((value) => BARS[Math.round((value - least) / step)]).join('')
}

/**
 * The order here is the order of the help text and of the completions.
 */
export const COMMANDS: readonly Command[] = [
  {
    name: 'help',
    about: 'what can be typed here',
    // The list refers to itself, which works because this is only read when the command runs,
    // after the list is complete.
    run: () => [
      ...COMMANDS.map(({ name, takes = '', about }) => ({
        label: name,
        text: [takes ? `${takes}: ${about}` : about],
      })),
      say('A dotted word can be pressed. The arrows bring back what you typed, Tab completes it.', 'quiet'),
    ],
  },
  {
    name: 'balance',
    about: 'what your wallets hold',
    run: async () => {
      const { balances, sources } = await window.quenrix.wallet.state()
      // A balance knows its wallet only by id, so the label is looked up in the sources. Money
      // that is not confirmed yet counts: 1,000 sats confirmed and 200 unconfirmed are shown as
      // 1,200, here and in the total.
      const rows = balances.map(({ sourceId, confirmed, unconfirmed }) => ({
        name: sources.find(({ id }) => id === sourceId)?.label ?? 'Wallet',
        sats: confirmed + unconfirmed,
      }))
      const total = rows.reduce((sum, { sats }) => sum + sats, 0)
      return [
        told('all', `${formatBsv(total)} BSV`),
        ...rows.map(({ name, sats }) => told(name, `${formatBsv(sats)} BSV`)),
      ]
    },
  },
  {
    name: 'activity',
    about: 'your latest payments',
    run: async () => {
      const entries = await window.quenrix.wallet.activity(null, 8)
      if (entries.length === 0) return [say('No payments yet.', 'quiet')]
      // An entry without a time is shown as pending. Times are in seconds, while `agoText` is
      // given milliseconds.
      return entries.map(({ time, delta, what }) =>
        told(time ? agoText(time * 1000) : 'pending', `${delta > 0 ? '+' : ''}${formatBsv(delta)} BSV  ${what}`),
      )
    },
  },
  {
    name: 'receive',
    about: 'an address to be paid at',
    run: async () => [told('address', (await window.quenrix.wallet.receiveAddress()).address)],
  },
  {
    name: 'pay',
    takes: '<amount> <to>',
    about: 'send BSV, or "sats", to an address, a $name or a #number',
    run: async (given, { ask }) => {
      const payment = readPayment(given)
      if (!payment) throw new Failure('invalid', 'Say how much and to whom: pay 0.01 $ann')
      // The recipient is looked up before the user is asked, and the same address is then paid. A
      // second lookup after the question could give an address that the user never agreed to.
      const address = await addressMeant(payment.to)
      // The address is spelled out only if a name or number was typed; otherwise the user has
      // already given it.
      const detail = [
        ...(address === payment.to ? [] : [`${payment.to} is ${address}.`]),
        `${groupDigits(payment.sats)} sats, and the miners' fee. Nobody can take it back.`,
      ].join('\n')
      const title = `Pay ${formatBsv(payment.sats)} BSV to ${shortMiddle(payment.to)}?`
      if (!(await ask({ title, detail, danger: true }))) return [say('Nothing was paid.', 'quiet')]
      // The payment may turn out to be one that was made before. The text then says so, instead of
      // claiming that money was sent again.
      const { txid, isFromBefore } = await payOnce({ to: address, satoshis: payment.sats })
      const sum = `${formatBsv(payment.sats)} BSV`
      const text = isFromBefore ? alreadyPaid(`Your ${sum}`) : `Paid ${sum}.`
      return [{ text: [text], tone: 'good' }, told('txid', txid)]
    },
  },
  {
    name: 'price',
    about: 'what 1 BSV costs',
    run: async () => {
      const { usd, change24h, line } = await askReader('/api/price', Price)
      // The arrow shows the direction, so the number loses its sign: -2.5 becomes "▼ 2.50%". No
      // change at all counts as up, and an unknown one is left out.
      const change =
        change24h === null ? '' : `  ${change24h < 0 ? '▼' : '▲'} ${Math.abs(change24h).toFixed(2)}% in 24 hours`
      // A single price has nothing to be compared with, so bars need at least two. They take the
      // tone of a rise unless the price is known to have fallen.
      const bars = line.length > 1 ? [say(barsOf(line), change24h !== null && change24h < 0 ? 'fall' : 'rise')] : []
      return [...bars, say(`${formatUsd(usd)}${change}`)]
    },
  },
  {
    name: 'block',
    about: 'the newest block',
    run: async () => {
      const { height, time, txcount } = await newestBlock()
      return [
        told('height', groupDigits(height)),
        told('mined', agoText(time * 1000)),
        told('holds', counted(txcount, 'transaction')),
      ]
    },
  },
  {
    name: 'who',
    takes: '<name>',
    about: 'who a $name, a #number or an address is',
    run: async (given) => {
      const { address, name, handle, number } = await readPerson(given)
      if (!address) throw new Failure('not-found', `Nobody is called ${given}.`)
      // The number is compared with null because 0 is a valid count and must still be shown.
      // Pressing the address runs `pay` with 0.001 BSV, which asks before it sends anything.
      return [
        ...(name ? [told('name', name)] : []),
        ...(handle ? [told('handle', `$${handle}`)] : []),
        ...(number === null ? [] : [told('number', `#${number}`)]),
        told('address', { word: address, types: `pay 0.001 ${address}` }),
      ]
    },
  },
  {
    name: 'tods',
    about: 'the small apps on your desktop',
    run: () => {
      const tods = listInstalledTods()
      if (tods.length === 0) return [{ text: ['None yet. The ', { word: 'den', types: 'open den' }, ' has some.'] }]
      // Pressing a name runs `open` with the short name, to which `appMeant` adds the prefix of
      // the id. An empty description gives way to the title.
      return tods.map(({ name, title, about }) => ({
        text: [{ word: name, types: `open ${name}` }, `  ${about || title}`],
      }))
    },
  },
  {
    name: 'apps',
    about: 'everything that can be opened',
    run: (_, { apps }) => [
      { text: apps().flatMap(({ name }) => [{ word: name.toLowerCase(), types: `open ${name.toLowerCase()}` }, '  ']) },
    ],
  },
  {
    name: 'open',
    takes: '<app>',
    about: 'open an app by its name',
    run: (given, { apps, openApp }) => {
      const app = appMeant(apps(), given)
      // An app that is found but can't be opened fails in the same way as one that does not exist.
      if (!app || !openApp(app.id))
        throw new Failure('not-found', given ? `There is no app called ${given}.` : 'Open what?')
      return [say(`${app.name} is open.`, 'quiet')]
    },
  },
  { name: 'clear', about: 'wipe the screen', run: () => [] },
]

/** The lines that the typed text could become, in the order of the commands or apps. */
export function completions(typed: string, apps: readonly AppEntry[]): string[] {
  // Only the space in front is removed, since a space at the end has a meaning: "open" is
  // completed as a command, while "open " lists the apps.
  const text = typed.trimStart().toLowerCase()
  const open = /^open\s+(.*)$/.exec(text)
  if (open) {
    // Small apps are offered by the id without its four-character prefix, the others by name.
    // `appMeant` understands both.
    const names = apps.map(({ id, name }) => (id.startsWith('tod:') ? id.slice(4) : name.toLowerCase()))
    return names.filter((name) => name.startsWith(open[1] ?? '')).map((name) => `open ${name}`)
  }
  // Past the first space, only `open` has anything to offer: the amounts and names that other
  // commands take can't be guessed.
  if (/\s/.test(text)) return []
  // A command that takes something ends in a space, so that typing can go on: "pa" becomes "pay ",
  // but "ba" becomes "balance". Empty text gives all commands.
  return COMMANDS.filter(({ name }) => name.startsWith(text)).map(({ name, takes }) => (takes ? `${name} ` : name))
}
