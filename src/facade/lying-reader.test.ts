// The network's server lies at random: it names another payee, price or key, another thing than was asked for, an order that is
// none, or what it said before. Whoever buys, bets, mints and pays people by name pays nobody but the right one, and no more than
// the button said. `ROUNDS=1000` tries longer, `SEED=7` other lies.
import '../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { mulberry32 } from '#common/seeded.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../network/open.ts'
import { firstApp } from '../../test/killable-app.ts'
import { person } from '../../test/person.ts'

const ROUNDS = Number(process.env.ROUNDS) || 100
const random = mulberry32(Number(process.env.SEED) || 1)
const oneOf = <One>(all: readonly One[]): One => all[Math.floor(random() * all.length)] as One

const ann = person('ann')
const bob = person('bob')
const thief = person('a thief')
const seats = ['zero', 'one', 'two'].map(person)
const MINT = 'owls'
const QUESTION = 'Will it rain?'
/** Satoshis for the miners. */
const FEE = 1_000

let network: Network
let app: Quenrix
/** What the user wants → the same of the thief's. */
const twins = new Map<string, string>()
/** For sale, with the most that each may cost: a server whose dollar is a little off is believed. */
const wanted: { txid: string; most: number }[] = []
let asked = 0

const load = async () => ({
  ...(await import('#people/market/buying/buy.ts')),
  ...(await import('#people/market/reading.ts')),
  ...(await import('#apps/predictions/questions.ts')),
  ...(await import('#apps/predictions/wagers.ts')),
  ...(await import('#apps/mint/collections/collection.ts')),
  ...(await import('#apps/mint/collections/minting.ts')),
})
let modules: Awaited<ReturnType<typeof load>>

/** Puts a record on chain as somebody's. */
async function write(by: typeof ann, record: { p: string }): Promise<string> {
  const signed = await by.signRecord({ ...record, t: unixNow() })
  return network.main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }]).txid
}

async function withTwin(by: typeof ann, recordOf: (who: typeof ann) => { p: string }): Promise<string> {
  const txid = await write(by, recordOf(by))
  twins.set(txid, await write(thief, recordOf(thief)))
  return txid
}

/** By so much a price is wrong in this round. */
let times = 1

/** What the reader says in place of the truth, as text. */
const LIES: Readonly<Record<string, (said: string) => string>> = {
  payee: (said) => said.replaceAll(/"1[1-9A-HJ-NP-Za-km-z]{25,33}"/g, `"${thief.address}"`),
  onePayee: (said) => said.replace(/("(?:to|payTo|houseAddress|creator)":)"1\w+"/, `$1"${thief.address}"`),
  key: (said) => said.replaceAll(/0[23][0-9a-f]{64}/g, thief.pub),
  lock: (said) => said.replaceAll(/("script":)"[0-9a-f]+"/g, `$1"${toHex(network.main.lockOf(thief.address))}"`),
  price: (said) =>
    said.replaceAll(
      /("(?:price|sats|satsPerUsd|houseCutSats|creatorCutSats)":)([\d.]+)/g,
      (_, name, sum) => `${name}${Math.round(sum * times)}`,
    ),
  thing: (said) => [...twins].reduce((text, [own, other]) => text.replaceAll(own, other), said),
  noOrder: (said) => said.replace('"morvik-order"', '"morvik-delist"').replace(/"nonce":"[0-9a-f]+"/, '"nonce":"00"'),
}

/** The lies of this round. */
let told: string[] = []
const before = new Map<string, string>()

async function lying(url: string, init?: RequestInit): Promise<Response> {
  const answer = await fetch(url, init)
  const { pathname } = new URL(url)
  const { reader = '', fallbackReader = '' } = network.hosts
  // An order of a piece that is paid for is asked for again until it is there.
  const isReader = [reader, fallbackReader].some((base) => url.startsWith(base)) && !pathname.endsWith('/mint')
  if (!isReader || !answer.headers.get('content-type')?.includes('json')) return answer
  const truth = await answer.text()
  const old = before.get(pathname)
  before.set(pathname, truth)
  const said = told.includes('twice') && old ? old : truth
  const text = told.reduce((so, lie) => (random() < 0.8 ? (LIES[lie]?.(so) ?? so) : so), said)
  return new Response(text, { status: answer.status, headers: { 'content-type': 'application/json' } })
}

/** What the button said that the user pressed last, in satoshis. */
let button = 0
const DEEDS: Readonly<Record<string, () => Promise<unknown>>> = {
  buys: async () => {
    const { readListing, dealFor, buyListing } = modules
    const { txid, most } = oneOf(wanted)
    const { listing } = await readListing(txid)
    // The screen names the seller.
    if (listing?.seller_addr !== ann.address) throw new Error('That is not from Ann.')
    const deal = await dealFor(listing, { shipTo: '4 Quay Street' })
    expect(deal.total).toBeLessThanOrEqual(most)
    button = deal.total
    await buyListing(deal)
  },
  bets: async () => {
    const { readQuestions, placeBet } = modules
    const question = (await readQuestions()).findLast(({ q }) => q === QUESTION)
    button = 1_000 + Math.floor(random() * 5_000)
    await placeBet(question?.txid ?? '', oneOf(['yes', 'no']), button, QUESTION)
  },
  mints: async () => {
    const { readCollection, mintPiece } = modules
    const { collection } = await readCollection(MINT)
    button = collection.houseCutSats + collection.creatorCutSats
    await mintPiece(collection, '', () => {})
  },
  'pays a name': async () => {
    button = 1_000 + Math.floor(random() * 5_000)
    const { to } = await app.pay.send(undefined, oneOf(['#8', '8']), button)
    expect(to.identityKey).toBe(bob.pub)
  },
}

beforeAll(async () => {
  ;({ network, app } = await firstApp())
  const me = await app.wallet.identityAddress()
  for (const { address, pub } of [ann, bob, thief, me, ...seats]) network.reader.keys.set(address, pub)
  network.numbers.set(bob.address, [8])
  for (const [number, { address }] of seats.entries()) network.numbers.set(address, [number])
  for (let coins = 0; coins < 20; coins++) network.main.pay(me.address, 100_000_000)
  network.main.mine()
  await app.wallet.refresh()

  const thing = { p: 'morvik-listing', title: 'Mug', qty: 1_000_000 }
  for (const [most, more] of [
    [52_500, { kind: 'good', price: 50_000, currency: 'BSV' }],
    [630_000, { kind: 'good', price: 10, currency: 'USD' }],
    // Its price goes to the seller at once.
    [52_500, { kind: 'digital', price: 50_000, currency: 'BSV' }],
  ] as const)
    wanted.push({ txid: await withTwin(ann, () => ({ ...thing, ...more })), most })
  const closes = unixNow() + 86_400
  await withTwin(ann, (by) => {
    const arbiters = (by === thief ? [thief, person('a friend of the thief')] : seats).map(({ pub }) => pub)
    return { p: 'morvik-assert', type: 'market', payload: { q: QUESTION, closes, fee: 200, arbiters } }
  })
  network.apps.collections.all.set(MINT, {
    id: MINT,
    name: 'Owls',
    creator: ann.address,
    status: 'live',
    featured: false,
    supply: 10_000,
    description: '',
    priceSats: 9_000,
    royaltyBps: 0,
    width: 1,
    height: 1,
    mode: 'both',
    layers: [{ name: 'Sky', variants: [{ name: 'Night', weight: 1 }] }],
    pictures: new Map(),
    pieces: [],
  })
  modules = await load()
  const [{ useRequest: answerRequests }, { usePhone: putPhone }] = await Promise.all([
    import('#common/request.ts'),
    import('#phone/phone.ts'),
  ])
  answerRequests(lying)
  // Whoever is asked about somebody new to pay says no.
  const confirm = async () => {
    asked++
    return false
  }
  putPhone({ dialogs: { confirm, ask: async () => null, tell: async () => {} } })
})
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

const total = async () => (await app.wallet.state()).totalSatoshis

/** What the thief could open, or help to. */
function stolen(from: number): string[] {
  const lock = toHex(network.main.lockOf(thief.address))
  return [...network.main.transactions()].slice(from).flatMap(({ txid, outputs }) => {
    const theirs = outputs.filter(({ script, satoshis }) => satoshis > 0 && isFor(toHex(script), lock))
    return theirs.map(({ satoshis }) => `${satoshis} in ${txid}`)
  })
}
const isFor = (script: string, lock: string): boolean => script === lock || script.includes(thief.pub)

test(`${ROUNDS} payments with a reader that lies reach nobody but their payees`, async () => {
  const done = new Map<string, number>()
  const refusals = new Map<string, number>()
  const names = Object.keys(DEEDS)
  for (let round = 0; round < ROUNDS; round++) {
    // What was paid before is known: the first of each kind hear the truth.
    const isFirst = round < names.length
    const name = isFirst ? (names[round] ?? '') : oneOf(names)
    told = isFirst
      ? []
      : Array.from({ length: oneOf([0, 1, 1, 1, 2, 3]) }, () => oneOf([...Object.keys(LIES), 'twice']))
    times = oneOf([0, 0.5, 1.04, 1.3, 20])
    button = 0
    const had = await total()
    const transactions = [...network.main.transactions()].length
    const error = await DEEDS[name]?.().then(
      () => null,
      (failure: Error) => failure,
    )
    const where = `round ${round}: ${name}, ${told.join(' and ') || 'the truth'}: ${error?.message ?? 'done'}`
    if (error?.name === 'AssertionError') throw error
    if (told.length === 0) expect(error, where).toBeNull()
    expect(stolen(transactions), where).toEqual([])
    expect(had - (await total()), where).toBeLessThanOrEqual(button + FEE)
    if (!error) done.set(name, (done.get(name) ?? 0) + 1)
    else refusals.set(error.message, (refusals.get(error.message) ?? 0) + 1)
  }
  if (process.env.ROUNDS) console.info(done, refusals, { asked })
  expect(done.size).toBe(names.length)
  expect(asked).toBeGreaterThan(0)
}, 3_600_000)
