/*
 * Runs registerName and renewName against a replaced request function and a fake payer, so that
 * neither a network nor a wallet is needed. Tests set the network's answers with `reader`, then
 * look at what was requested in `asked` and at what was paid in `paid`. A hook empties both lists
 * before each test, but neither it nor `reader` touches `known` or the notes of payments that
 * renewals.ts keeps, so a test that leaves a payment unsettled can affect later ones with the same
 * name.
 */
import '../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fromBase64, fromUtf8, toHex } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { useRequest } from '#common/request.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { addressOf, addressOfHash } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { addressOfP2pkh } from '../scripts/p2pkh.ts'
import { insideOfScripts } from '../scripts/records/read.ts'
import { isSigned, signerOf } from '../scripts/signed-record.ts'
import { scriptBytes } from '../scripts/walk.ts'
import { nameCardSvg } from './name-card.ts'
import { type NamePayer, registerName, renewName } from './register.ts'

const READER = 'https://reader.test'
const identity = new Uint8Array(32).fill(9)
const signer = signerOf(identity)
const [one, two, house, home] = [1, 2, 3, 4].map((n) => addressOfHash(new Uint8Array(20).fill(n))) as [
  string,
  string,
  string,
  string,
]
/**
 * From this answer the tests expect a price of 1000 to be split into 900 for `one` and 100 for
 * `house`. With `network` set to null, `payTo` gets the whole price.
 */
const priced = { registered: false, priceSats: 1000, payTo: one, network: { one, two, house, twoTo: one } }

const paid: ScriptOutput[][] = []
const payer = {
  receiveAddress: async () => home,
  payScripts: async (outputs: readonly ScriptOutput[]) => {
    paid.push([...outputs])
    return { txid: 'f'.repeat(64) }
  },
  refresh: vi.fn(async () => {
    throw new Error('offline')
  }),
}

/** A payer whose payments are signed, but whose outcome stays unknown. */
const losing: NamePayer = {
  ...payer,
  payScripts: vi.fn<NamePayer['payScripts']>(async (_, options) => {
    // The txid is reported before the error, so a later try has a transaction to ask about. `paid`
    // stays empty, because this payer never adds to it.
    options?.onSigned?.({ txid: 'e'.repeat(64), rawTx: '' })
    throw new TypeError('lost')
  }),
}

let asked: { url: string; body: Record<string, unknown> }[]
let answers: { name: object; inscribed: object; status: number }
/** The status with which the reader and the explorer answer about every transaction. */
let known = 404

/** Sets the reader's answers: `name` when asked about a name, `inscribed` when asked to inscribe a card. */
function reader(name: object, inscribed: object = { txid: 'c'.repeat(64) }, status = 200): void {
  answers = { name, inscribed, status }
}

let putBack: () => void
beforeEach(() => {
  asked = []
  paid.length = 0
  putBack = useRequest(async (url, init) => {
    asked.push({ url: url.replace(READER, ''), body: JSON.parse(String(init?.body ?? '{}')) })
    // Telling the reader about a payment fails here, after the request was noted. Registering must
    // succeed all the same, as the payment is already made by then.
    if (url.includes('/api/index/')) throw new TypeError('lost')
    if (url.includes('/api/rawtx/') || url.endsWith('/hex')) return Response.json({}, { status: known })
    const { name, inscribed, status } = answers
    return url.includes('/resolve/') ? Response.json(name) : Response.json(inscribed, { status })
  })
})
afterEach(() => putBack())

/**
 * An output that is not P2PKH, such as the record, gives null instead of an address.
 */
const payees = (outputs: ScriptOutput[] = []) =>
  outputs.map(({ lockingScript, satoshis }) => [addressOfP2pkh(scriptBytes(lockingScript)), satoshis])
const recordIn = (outputs: ScriptOutput[] = []) =>
  insideOfScripts(outputs.map(({ lockingScript }) => lockingScript)).records[0]?.record as { p: string }

test('a new name gets a drawn card and a record, and is paid for', async () => {
  reader(priced)
  const result = await registerName(READER, signer, payer, ' Example.VYK ', 'https://example.com')
  expect(result).toEqual({ inscription: 'c'.repeat(64), record: 'f'.repeat(64), name: 'example.vyk', paid: 1000 })
  const [resolve, sponsor, index] = asked
  expect(resolve?.url).toBe(`/api/name/resolve/example.vyk?for=${addressOf(publicKeyOf(identity))}`)
  expect(index?.url).toBe(`/api/index/${'f'.repeat(64)}`)

  const { toAddress, base64, pub, sig, t } = sponsor?.body ?? {}
  const card = fromBase64(String(base64))
  expect(fromUtf8(card)).toBe(nameCardSvg('example.vyk', 'https://example.com'))
  expect(toAddress).toBe(home)
  // The request carries the card itself, but the signature covers its SHA-256, so the signed
  // fields are put together again here.
  expect(isSigned({ p: 'morvik-sponsor', a: home, sha: toHex(sha256(card)), pub, sig, t } as { p: string })).toBe(true)

  expect(payees(paid[0])).toEqual([
    [one, 900],
    [house, 100],
    [null, 0],
  ])
  const record = recordIn(paid[0])
  expect(isSigned(record)).toBe(true)
  expect(record).toMatchObject({ p: 'morvik-domain', name: 'example.vyk', inscription: 'c'.repeat(64) })
})

test('a free name only costs its record, and a renewal costs the price again', async () => {
  reader({ ...priced, free: true })
  expect(await registerName(READER, signer, payer, 'free.vyk')).toMatchObject({ paid: 0 })
  expect(payees(paid[0])).toEqual([[null, 0]])
  reader({ ...priced, registered: true, network: null })
  await renewName(READER, signer, payer, 'Example.vyk')
  expect(payees(paid[1])).toEqual([
    [one, 1000],
    [null, 0],
  ])
  expect(recordIn(paid[1])).toMatchObject({ p: 'morvik-renew', name: 'example.vyk' })
})

// The first three names fail before anything is requested. The empty answer comes with status 200
// but lacks `registered`, so it does not count as an answer. The last two cases get as far as the
// card, whose status 400 stops them before the payment.
test.each([
  ['-example.vyk', priced, {}, 'a name looks like example.vyk'],
  ['example.v', priced, {}, 'a name looks like example.vyk'],
  [`${'a'.repeat(64)}.vyk`, priced, {}, 'a name looks like example.vyk'],
  ['example.vyk', { ...priced, registered: true }, {}, 'example.vyk is taken'],
  ['example.vyk', {}, {}, 'the network answered 200'],
  ['example.vyk', priced, { error: 'No more cards today.' }, 'No more cards today.'],
  ['example.vyk', priced, {}, 'the house did not inscribe the name'],
])('%s is not registered, and nothing is paid', async (name, answer, inscribed, reason) => {
  reader(answer, inscribed, 400)
  await expect(registerName(READER, signer, payer, name)).rejects.toThrow(reason)
  expect(paid).toEqual([])
})

// A missing price and 'soon' both become NaN, which fails the check for 0 or more. In the last
// case the price is 1000, but no output comes of it.
test.each([
  ['no price', { ...priced, priceSats: undefined }, 'did not say what that name costs'],
  ['a price that is not a number', { ...priced, priceSats: 'soon' }, 'did not say what that name costs'],
  ['nobody to pay', { ...priced, payTo: null, network: null }, 'did not say where to pay'],
])('nothing is registered or renewed if the network names %s', async (_, answer, why) => {
  reader(answer)
  await expect(registerName(READER, signer, payer, 'example.vyk')).rejects.toThrow(why)
  await expect(renewName(READER, signer, payer, 'example.vyk')).rejects.toThrow(why)
  expect(paid).toEqual([])
  expect(asked.filter(({ url }) => url.includes('inscribe'))).toEqual([])
})

test('a name that somebody else registers while the coins are read is not paid for', async () => {
  reader(priced)
  // The name is free until the coins are read. The refusal shows that registerName asks about it
  // only afterwards; an answer from before would have let the payment through.
  const refresh = async () => reader({ ...priced, registered: true })
  await expect(registerName(READER, signer, { ...payer, refresh }, 'example.vyk')).rejects.toThrow('is taken')
  expect(paid).toEqual([])
})

test('a price that rose since it was agreed to is not paid', async () => {
  reader(priced)
  await expect(registerName(READER, signer, payer, 'example.vyk', '', 999)).rejects.toThrow('1,000 sats')
  // A limit of 0 is a real limit, not a missing one.
  await expect(renewName(READER, signer, payer, 'example.vyk', 0)).rejects.toThrow('1,000 sats')
  expect(paid).toEqual([])
  expect(asked.filter(({ url }) => url.includes('inscribe'))).toEqual([])
  await registerName(READER, signer, payer, 'example.vyk', '', 1_000)
  expect(paid).toHaveLength(1)
})

test('a name is not paid for again while its first payment may still be on its way', async () => {
  // Only Date is faked, so promises and real timers go on working while the clock jumps.
  vi.useFakeTimers({ toFake: ['Date'] })
  reader(priced)
  await expect(registerName(READER, signer, losing, 'example.vyk')).rejects.toThrow('lost')
  await expect(registerName(READER, signer, losing, 'example.vyk')).rejects.toThrow('still be on its way')
  // The second try stopped at the note of the first. Nothing in these tests resets this count, so
  // an earlier test that paid with `losing` would break it.
  expect(losing.payScripts).toHaveBeenCalledOnce()
  vi.setSystemTime(Date.now() + 11 * 60_000)
  // The reader was asked too often, which says nothing about the payment.
  known = 429
  await expect(registerName(READER, signer, payer, 'example.vyk')).rejects.toThrow('still be on its way')
  // Now that 11 minutes have passed, a 404 is enough to conclude that the payment never went out,
  // so the name is paid for afresh. Right after the first try, the same 404 settled nothing.
  known = 404
  expect(await registerName(READER, signer, payer, 'example.vyk')).toMatchObject({ paid: 1_000 })
  vi.useRealTimers()
})

test('a renewal that may be on its way is not paid for again after a try to register the name', async () => {
  reader({ ...priced, registered: true })
  await expect(renewName(READER, signer, losing, 'mine.vyk')).rejects.toThrow('lost')
  // Registering looks for a first year's payment, and the noted one has no card, so it must leave
  // that note in place for the next renewal to find.
  await expect(registerName(READER, signer, payer, 'mine.vyk')).rejects.toThrow('is taken')
  await expect(renewName(READER, signer, payer, 'mine.vyk')).rejects.toThrow('still be on its way')
  expect(paid).toEqual([])
})

test('a renewal is not paid for again after the clock was set back', async () => {
  localStorage.clear()
  // Nobody can say whether the payment went out.
  known = 429
  // The note lies two days ahead of the clock, yet must still count as recent. An empty `said` has
  // no card, which makes it a renewal.
  const year = { id: 'old.vyk', at: Date.now() + 2 * 86_400_000, said: {}, txid: 'd'.repeat(64) }
  localStorage.setItem('quenrix.paid.names.v1', JSON.stringify([year]))
  reader({ ...priced, registered: true })
  await expect(renewName(READER, signer, payer, 'old.vyk')).rejects.toThrow('still be on its way')
  expect(paid).toEqual([])
})

test('the card of a name cuts a long target, and shows < and & as they are', () => {
  const card = nameCardSvg('<a&b>.vyk', 'x'.repeat(60))
  expect(card).toContain('>&lt;a&amp;b&gt;.vyk<')
  // The signs around the text prove that exactly 52 of the 60 letters are left.
  expect(card).toContain(`>${'x'.repeat(52)}<`)
  expect(nameCardSvg('a.vyk')).toContain('>unpointed<')
})
