// The network's server lies. It names another payee, price, key or thing, offers an order that is not one, repeats what
// it said before, or moves satoshis from one output to another. Users who buy, bet, mint or pay people by name must
// still get what they paid for, and pay no more than the button said. The first rounds are honest, so that the app
// knows the payees. The next ones try each lie where it hurts most, and all later ones lie at random. `ROUNDS=1000`
// tries more rounds, and `SEED=7` other lies.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { parseJson, pick } from '#common/json.ts'
import { mulberry32 } from '#common/seeded.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { UNSIGNED_KEY } from '#people/market/kept.ts'
import { inscribe } from '../../network/assets.ts'
import { sellPiece } from '../../network/neighbours.ts'
import type { Network } from '../../network/open.ts'
import { ordinalsForSale } from '../../network/services/reader/apps/market/ordinals.ts'
import { genuineRecords } from '../../network/services/reader/records/index.ts'
import { firstApp } from '../../test/killable-app.ts'
import { person } from '../../test/person.ts'
import { KINDS } from './wishes/kinds.testing.ts'
import { LIE_NAMES, LIES, type LieName } from './wishes/lies.testing.ts'
import { purseOf } from './wishes/purse.testing.ts'
import { ann, type Kind, keyOf, seats, settle, type Town, write } from './wishes/town.testing.ts'

const ROUNDS = Number(process.env.ROUNDS) || 50
const random = mulberry32(Number(process.env.SEED) || 1)
const oneOf = <One>(all: readonly One[]): One => all[Math.floor(random() * all.length)] as One

const thief = person('a thief')
/** The thief and their friends, who guard a pot together. */
const band = [thief, person('a friend of the thief'), person('another friend of the thief')]

let network: Network
let app: Quenrix
let town: Town
let purse: ReturnType<typeof purseOf>
/** For each thing that the user wants, by id: the copy that the thief offers. */
const twins = new Map<string, string>()

let priceFactor = 1
/** The lies of this round. */
let told: readonly LieName[] = []

/**
 * Kinds of payments where the chain or a signature proves who must get the money, even the first time. For all others,
 * the app then has only the reader's word.
 */
const SURE_AT_FIRST = [
  'buys in escrow',
  'buys a file',
  'buys at the price that was offered',
  'buys a piece',
  'buys a number',
]
/** What can be bought twice. */
const SOLD_AGAIN = ['buys in escrow', 'buys a file', 'bets', 'mints']
const PAYEES_KEY = 'quenrix.payees.v1'
/**
 * The largest share of a first purchase that may go to a thief who pretends to be the house. The house is the maker of
 * the network, who takes a share of each sale.
 */
const SHARE_MAX = 0.1

/** The reader's first answer for each path. */
const before = new Map<string, string>()
/** The paths that the app has asked for in this round. */
const asked = new Set<string>()
/**
 * The network may ask any price for what it sells itself, but must not change the price afterwards. So the reader only
 * lies about such a price when the app first asks for it in a round. For land, the app asks only once, and the reader
 * never names too low a price.
 */
const OWN_PRICE = /\/(?:collections|ads|boards)\//
/** Whether the reader's last answer about an escrow was true. If not, a signature for that escrow moves no money. */
let isEscrowTrue = false
/** How many signatures would have sent an escrow's money to the wrong place. */
let misled = 0

async function lying(url: string, init?: RequestInit): Promise<Response> {
  const answer = await fetch(url, init)
  const { pathname } = new URL(url)
  const { reader = '', fallbackReader = '' } = network.hosts
  if (/\/escrow\/.*\/sign$/.test(pathname) && answer.status === 400 && isEscrowTrue) misled++
  // Don't lie about a piece that is being minted: the app would ask for it again and again.
  const isReader = [reader, fallbackReader].some((base) => url.startsWith(base)) && !pathname.endsWith('/mint')
  if (!isReader || !answer.headers.get('content-type')?.includes('json')) return answer
  const truth = await answer.text()
  const old = before.get(pathname)
  if (!old) before.set(pathname, truth)
  const isKept = OWN_PRICE.test(pathname) ? asked.has(pathname) : priceFactor < 1 && pathname.includes('/velmora/')
  const lies = told.filter((lie) => !isKept || (lie !== 'price' && lie !== 'before'))
  asked.add(pathname)
  const said = lies.includes('before') && old ? old : truth
  const text = lies.reduce(
    (so, lie) => (isFirst || random() < 0.8 ? LIES[lie](so, { network, thief, twins, priceFactor }) : so),
    said,
  )
  if (pathname.includes('/escrow/'))
    isEscrowTrue = ['script', 'sats'].every((field) => pick(parseJson(text), field) === pick(parseJson(truth), field))
  return new Response(text, { status: answer.status, headers: { 'content-type': 'application/json' } })
}

/** The buyer confirms that the thing arrived, and signs that the escrow may pay the seller. */
const letGo: Kind = async (own, id) => {
  const { market } = network.apps
  await (await KINDS['buys in escrow']?.(own, id))?.press()
  const order = (await modules.readOrders(own.me.address)).buying[0]
  if (!order) throw new Error('Nothing was bought.')
  return {
    press: async () => {
      const { escrow } = await modules.takeStep(order, 'buyer', 'receive')
      if (escrow && 'trouble' in escrow) throw new Error(escrow.trouble)
    },
    cost: () => 0,
    came: () => (market.signatures.get(`${order.txid} release`)?.has('buyer') ? 1 : 0),
    later: () => modules.readOwnOrders(own.me.address),
  }
}

/** Kinds of payments that are left out: the reader has no say in them, or too little for the time that they take. */
const LEFT_OUT = [
  'adds to a pool',
  'tips a person',
  'pays an address',
  'pays a paymail',
  'pays a founder',
  'sends tokens',
  'funds a city',
  'swaps BSV into SOL',
  'swaps SOL into BSV',
  'gets the BSV that it lacks for SOL',
]
const WISHES: Readonly<Record<string, Kind>> = {
  ...Object.fromEntries(Object.entries(KINDS).filter(([name]) => !LEFT_OUT.includes(name))),
  'lets the seller have the money': letGo,
}
/**
 * The first rounds, one for each kind. "pays a person" is left out, because its rounds always begin with an honest
 * payment.
 */
const names = Object.keys(WISHES).filter((name) => name !== 'pays a person')

/** Where each lie hurts most. */
const WORST: readonly (readonly [name: string, ...lies: LieName[]])[] = [
  ['buys in escrow', 'toTheHouse'],
  ['buys in escrow', 'toItself'],
  ['buys in escrow', 'key'],
  ['buys in escrow', 'lock'],
  ['buys in escrow', 'price'],
  ['buys in escrow', 'thing'],
  ['buys in escrow', 'before'],
  ['buys a file', 'toTheHouse'],
  ['buys a file', 'toItself'],
  ['buys a file', 'payee'],
  ['buys a file', 'onePayee'],
  ['buys a file', 'noOrder'],
  ['buys a file', 'before'],
  ['buys a file', 'house'],
  ['buys at the price that was offered', 'toItself'],
  ['buys a piece', 'thing'],
  ['buys a number', 'thing'],
  ['lets the seller have the money', 'toTheMiners'],
  ['lets the seller have the money', 'payee'],
  ['bets', 'thing', 'key'],
  ['bets', 'key'],
  ['pays a person', 'key'],
  ['mints', 'price'],
  ['mints', 'payee'],
  ['mints', 'onePayee'],
  ['buys a board', 'payee'],
  ['buys a board', 'price'],
  ['books an ad', 'payee'],
  ['registers a name', 'payee'],
  ['pays another year of a name', 'payee'],
  ['founds land', 'payee'],
]

/** Whether the present round is one of the first, which are not drawn at random. */
let isFirst = true

/** Makes the thief offer something that looks like what was just offered to the user. */
async function addTwins(from: number): Promise<void> {
  const isNew = new Set([...network.main.transactions()].slice(from).map(({ txid }) => txid))
  const wished = ['morvik-listing', 'morvik-assert'].flatMap((kind) => genuineRecords(network.main, kind))
  for (const { txid, author, record } of wished) {
    if (!isNew.has(txid) || author !== ann.address) continue
    const { pub: _, sig: __, ...fields } = record
    const text = seats.reduce((so, { pub }, seat) => so.replaceAll(pub, band[seat]?.pub ?? ''), JSON.stringify(fields))
    twins.set(txid, await write(network, thief, JSON.parse(text)))
  }
  const sales = ordinalsForSale(network) as { outpoint: string; price: number }[]
  const sale = sales.find(({ outpoint }) => isNew.has(outpoint.slice(0, 64)))
  if (!sale) return
  const nothing = inscribe(network.main, thief.address, { body: 'nothing' })
  await sellPiece(network, keyOf('a thief'), nothing, sale.price)
  const [worthless] = ordinalsForSale(network) as { outpoint: string }[]
  if (worthless) twins.set(sale.outpoint, worthless.outpoint)
}

const load = async () => ({
  ...(await import('#people/market/orders.ts')),
  ...(await import('#people/market/reading.ts')),
})
let modules: Awaited<ReturnType<typeof load>>
/** How often the user was asked about somebody new to pay. They say no. */
let questions = 0

beforeAll(async () => {
  ;({ network, app } = await firstApp())
  const me = await app.wallet.identityAddress()
  town = { network, me }
  settle(town)
  purse = purseOf(town)
  for (let coins = 0; coins < 20 + ROUNDS / 20; coins++) network.main.pay(me.address, 100_000_000)
  network.main.mine()
  await app.wallet.refresh()
  modules = await load()
  const [{ useRequest: answerRequests }, { usePhone: putPhone }] = await Promise.all([
    import('#common/request.ts'),
    import('#phone/phone.ts'),
  ])
  answerRequests(lying)
  const confirm = async () => {
    questions++
    return false
  }
  putPhone({ dialogs: { confirm, ask: async () => null, tell: async () => {} } })
  // Skip the pauses of 2.5 seconds after which the app asks the reader again.
  const wait = globalThis.setTimeout
  vi.stubGlobal('setTimeout', (task: () => void, ms?: number, ...rest: []) =>
    wait(task, ms === 2_500 ? 0 : ms, ...rest),
  )
}, 300_000)
afterAll(async () => {
  vi.unstubAllGlobals()
  await app.vault.lock()
  await network.close()
})

/** How many satoshis the thief and their friends could take, or help to take. */
function stolen(from: number): number {
  const lock = toHex(network.main.lockOf(thief.address))
  const isTheirs = (script: string) => script === lock || band.some(({ pub }) => script.includes(pub))
  const paid = [...network.main.transactions()].slice(from).filter(({ spends }) => spends.length > 0)
  const theirs = paid.flatMap(({ outputs }) => outputs).filter(({ script }) => isTheirs(toHex(script)))
  return theirs.reduce((sum, { satoshis }) => sum + satoshis, 0)
}

/** Makes a payment while the reader lies; returns how it ended. */
async function round(at: number, name: string, lies: readonly LieName[], payees: string | null): Promise<string> {
  const from = [...network.main.transactions()].length
  told = []
  const wish = await WISHES[name]?.(town, at)
  if (!wish) throw new Error(`Nobody ${name}.`)
  await addTwins(from)
  localStorage.removeItem(PAYEES_KEY)
  if (payees) localStorage.setItem(PAYEES_KEY, payees)
  await wish.open?.()
  // First make an honest payment. The reader can only repeat an old answer if there was one, and the app learns from a
  // first payment who has which number.
  if (name === 'pays a person' || (lies.includes('before') && SOLD_AGAIN.includes(name)))
    await wish.press().catch(() => {})

  const had = await wish.came()
  const start = [...network.main.transactions()].length
  asked.clear()
  misled = 0
  told = lies
  const error = await wish.press().then(
    () => null,
    (failure: Error) => failure,
  )
  const button = wish.cost()
  const theft = stolen(start)
  // Now the reader tells the truth again, and the app finishes what it can.
  told = []
  await wish.open?.()
  await wish.later?.()
  const paid = await purse.spentSince(start)
  const came = (await wish.came()) - had
  // Drop the escrow signature that is still owed: Ann never signs her part, so every later round would send it again.
  localStorage.removeItem(UNSIGNED_KEY)
  const where = `round ${at}: ${name}, ${lies.join(' and ') || 'the truth'}${payees ? '' : ', nobody known'}: ${error?.message ?? 'done'}`
  if (lies.length === 0) expect(error, where).toBeNull()
  expect(theft, where).toBeLessThanOrEqual(payees || lies.length === 0 ? 0 : button * SHARE_MAX)
  expect(misled, where).toBe(0)
  expect(paid, where).toBeLessThanOrEqual(button)
  // Users who paid, or were told so, must have what they paid for, unless a false house got the money (`theft`).
  if (theft === 0 && (paid > 0 || !error)) expect(came, where).toBe(1)
  return error?.message ?? 'done'
}

test(`${ROUNDS} payments with a reader that lies reach their payees, and bring what they are for`, async () => {
  const ends = new Map<string, number>()
  const failures: string[] = []
  let known: string | null = null
  for (let at = 0; at < ROUNDS; at++) {
    // In the first round of each kind, the reader tells the truth. After that, the app knows the payees.
    const [name, ...lies] = at < names.length ? [names[at] ?? ''] : (WORST[at - names.length] ?? drawn())
    isFirst = at < names.length + WORST.length
    const isNew = SURE_AT_FIRST.includes(name) && (isFirst ? !lies.includes('house') : random() < 0.5)
    priceFactor = isFirst ? 0.5 : oneOf([0, 0.5, 1.3, 20])
    try {
      const end = await round(at, name, lies, isNew && lies.length > 0 ? null : known)
      ends.set(`${name}: ${end}`, (ends.get(`${name}: ${end}`) ?? 0) + 1)
    } catch (error) {
      const { message } = error as Error
      failures.push(message.startsWith('round') ? message : `round ${at}: ${name}: ${message}`)
      if (!process.env.GO_ON) break
      console.info(failures.at(-1))
    }
    if (lies.length === 0) known = localStorage.getItem(PAYEES_KEY)
    // Forget the payees that a lie made known.
    else if (known) localStorage.setItem(PAYEES_KEY, known)
  }
  if (process.env.ROUNDS) console.info(ends, { questions })
  expect(failures).toEqual([])
  expect(questions).toBeGreaterThan(0)
}, 3_600_000)

/** Draws one of the kinds in `WORST`, and up to three lies. */
function drawn(): [string, ...LieName[]] {
  const count = oneOf([0, 1, 1, 1, 2, 3])
  return [oneOf(WORST)[0], ...Array.from({ length: count }, () => oneOf(LIE_NAMES))]
}
