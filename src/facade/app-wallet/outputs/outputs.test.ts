/*
 * Tests output listings through `app.call`, as a site would use them, on a test network with a
 * real wallet object; only the 1Sat form is tested directly. One network and one wallet serve all
 * the tests, which run in order, so coins spent or baskets filled by one test are seen by the
 * next. That is why several tests add funds first and use basket names of their own.
 */
import '../../../../test/page-in-node.ts'
import { Beef } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { lockV2Hex } from '#chain/scripts/listings/ordlock-v2.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { fund, openChain, stranger, walletWith } from '#engine/payments/on-chain.testing.ts'
import { inscribe, makeSigil, makeToken } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { QuenrixBRC100Wallet } from '../app-wallet.ts'
import { PermissionManager } from '../permissions/manager.ts'
import type { Listing } from './listing.ts'
import { oneSatOutput } from './ordinals.ts'

/**
 * 64 hex digits, so `fromHex` gives a 32-byte id.
 */
const COLLECTION = '7e'.repeat(32)

let network: Network
let app: QuenrixBRC100Wallet
/**
 * Outpoints of the three assets made below; their first 64 characters are the transaction id.
 */
let held: Record<'piece' | 'token' | 'sigil', string>

beforeAll(async () => {
  network = await openChain()
  const wallet = await walletWith(network, 20_000, 30_000)
  const { address } = await wallet.receiveAddress()
  held = {
    piece: inscribe(network.main, address, { contentType: 'text/plain', body: 'hi' }),
    token: makeToken(network.main, address, { sym: 'GOLD', amt: 500, dec: 2 }),
    sigil: makeSigil(network.main, address, {
      metadata: { name: 'Taco #3', number: 3 },
      collectionId: COLLECTION,
    }),
  }
  // The assets must be on the chain before the wallet refreshes, or the listings below would not
  // find them.
  network.main.mine()
  await wallet.refresh(undefined, undefined, { full: true })
  // Starts without saved permissions and approves every question, so no test stops at a prompt.
  const permissions = new PermissionManager([], async () => ({ approved: true }))
  app = new QuenrixBRC100Wallet({ rootKey: wallet.identityRootKey(), wallet, permissions })
})
afterAll(() => network.close())

/**
 * Asks as "shop.example"; tests that need a second site use `app.call` themselves.
 */
const list = (args: Record<string, unknown>) => app.call('listOutputs', args, 'shop.example') as Promise<Listing>
const lockTo = (address: string) => toHex(network.main.lockOf(address))
const dotted = (outpoint: string) => outpoint.replace('_', '.')

// "1SAT " has capitals and a trailing space on purpose: `listOutputs` trims and lower-cases names
// before it looks in `VIEWS`. "ordinals" is only found when written exactly so.
test.each([
  ['1SAT ', 'piece', 'type:text/plain'],
  ['ordinals', 'piece', 'ordinal'],
  ['bsv21 held', 'token', 'sym:GOLD'],
  ['sigils', 'sigil', 'number:3'],
] as const)('the basket "%s" lists the %s, with its transaction when that is wanted', async (basket, what, tag) => {
  const { totalOutputs, outputs, BEEF } = await list({ basket, includeTags: true, include: 'entire transactions' })
  expect([totalOutputs, outputs[0]?.outpoint]).toEqual([1, dotted(held[what])])
  expect(outputs[0]?.tags).toContain(tag)
  // 50 hex digits are 25 bytes, the length of a plain P2PKH script. The pattern has no end mark,
  // so longer scripts with asset data match too.
  expect(outputs[0]?.lockingScript).toMatch(/^[0-9a-f]{50}/)
  expect(Beef.fromBinary(BEEF ?? []).findTxid(held[what].slice(0, 64))).toBeDefined()
})

test('a site can filter the outputs of a basket by their tags', async () => {
  // Counts by `totalOutputs`, which is taken after the tag filter and does not depend on the page
  // length.
  const count = async (args: object) => (await list({ basket: '1sat', ...args })).totalOutputs
  const tags = ['ordinal', 'type:image/png']
  // The piece is "text/plain", so it has the first tag but not the second: one match is enough by
  // default, while "all" finds nothing.
  expect([await count({ tags }), await count({ tags, tagQueryMode: 'all' })]).toEqual([1, 0])
  // The wallet learns a collection's id when one of its Sigils moves.
  const id = fromHex(COLLECTION)
  // The Sigil itself is listed with the hash of its collection id. With this entry the wallet can
  // get from the hash to the id, which the tag filter needs. The capital in "Collection:" shows
  // that case does not matter.
  app.wallet.sigilKeys.set(toHex(hash160(id)), id)
  expect((await list({ basket: 'sigils', tags: [`Collection:${COLLECTION}`] })).totalOutputs).toBe(1)
  // The wallet holds no token with this id, so there are no addresses to look up and the list is
  // empty.
  expect((await list({ basket: 'bsv21 held', tags: [`ID:${'ab'.repeat(32)}.0`] })).totalOutputs).toBe(0)
})

test('a basket lists the output that was bought, even if the purchase moved it to another place', async () => {
  const seller = lockTo(await stranger())
  const { txid: listing } = network.main.pay([
    { script: fromHex(lockV2Hex(await stranger(), seller, 3_000)), satoshis: 1 },
  ])
  // The seller's payment comes first and the bought satoshi second, but the finished transaction
  // may order them differently.
  const outputs = [
    { lockingScript: seller, satoshis: 3_000 },
    { lockingScript: lockTo((await app.wallet.receiveAddress()).address), satoshis: 1, basket: 'bought' },
  ]
  const { txid } = (await app.call(
    'createAction',
    { outputs, inputs: [{ outpoint: `${listing}.0` }] },
    'shop.example',
  )) as { txid: string }
  const [bought] = (await list({ basket: 'bought' })).outputs
  // Follows the listed outpoint into the real transaction. One satoshi there proves that the
  // basket points at the bought output; the seller's payment would show 3,000.
  const place = Number(bought?.outpoint.split('.')[1])
  expect(network.main.tx(txid)?.outputs[place]?.satoshis).toBe(1)
})

test('coins are in the basket "default", and a spent output leaves its basket', async () => {
  // With a limit of 1, the check holds however many coins the earlier tests left.
  const { outputs } = await list({ basket: 'default', limit: 1 })
  expect(outputs).toHaveLength(1)
  const lockingScript = lockTo((await app.wallet.receiveAddress()).address)
  await app.call('createAction', { outputs: [{ lockingScript, satoshis: 4_000, basket: 'mugs' }] }, 'shop.example')
  expect((await list({ basket: 'mugs' })).outputs).toMatchObject([{ satoshis: 4_000 }])
  // The sweep then spends the 4,000 satoshis too, since they are locked to the wallet's own
  // address. `listKept` leaves out what was spent lately, so the basket is empty although no site
  // relinquished the output.
  await fund(network, app.wallet)
  await app.wallet.send({ to: await stranger(), sweep: true })
  expect((await list({ basket: 'mugs' })).outputs).toEqual([])
})

test('an output is only taken out of the basket that the site names', async () => {
  const lockingScript = lockTo((await app.wallet.receiveAddress()).address)
  // The sweep of the test before took the wallet's coins, so it needs new ones.
  await fund(network, app.wallet, 20_000)
  const kept = { lockingScript, satoshis: 500, basket: 'keys', customInstructions: 'how to open it' }
  const { txid } = (await app.call('createAction', { outputs: [kept] }, 'shop.example')) as { txid: string }
  const [output] = (await list({ basket: 'keys' })).outputs.map(({ outpoint }) => outpoint)
  expect(output).toContain(txid)
  // `relinquishOutput` answers `relinquished: true` even when the basket does not match, so the
  // test looks at the list instead of the answer.
  await app.call('relinquishOutput', { basket: 'tea', output }, 'evil.example')
  expect((await list({ basket: 'keys' })).outputs).toHaveLength(1)
  await app.call('relinquishOutput', { basket: 'keys', output }, 'shop.example')
  expect((await list({ basket: 'keys' })).outputs).toEqual([])
})

test('a piece is listed in the form that 1Sat wallets use', () => {
  const outpoint = `${'ab'.repeat(32)}_1`
  const origin = `${'cd'.repeat(32)}_0`
  const piece = {
    outpoint,
    origin,
    contentType: 'Image/PNG; x=1',
    collectionId: dotted(origin),
    collectionName: 'Cats',
    name: null,
  }
  // The null name is missing, the dotted collection id is back in the form with "_", and the
  // instructions are compared as a string, so the order of their keys counts as well.
  expect(oneSatOutput(piece)).toEqual({
    outpoint: dotted(outpoint),
    satoshis: 1,
    spendable: false,
    tags: ['ordinal', `origin:${origin}`, 'type:image/png', `collection:${origin}`],
    customInstructions: JSON.stringify({ origin, collection: 'Cats' }),
  })
})

test('an output stays in its basket, with its instructions, if another site brings the same payment again', async () => {
  await fund(network, app.wallet, 20_000)
  const { address } = await app.wallet.receiveAddress()
  const kept = { lockingScript: lockTo(address), satoshis: 900, basket: 'vault', customInstructions: 'the way in' }
  const { tx } = (await app.call('createAction', { outputs: [kept] }, 'shop.example')) as { tx: number[] }
  // Brings the same transaction from a second site, without any instructions.
  const bring = (basket: string) => {
    const insertion = { outputIndex: 0, protocol: 'basket insertion', insertionRemittance: { basket } }
    return app.call('internalizeAction', { tx, description: '', outputs: [insertion] }, 'other.example')
  }
  // The output is already in "vault", so a different basket is refused. Naming "vault" again is
  // accepted, and the first site's instructions must survive it.
  await expect(bring('mine')).rejects.toThrow('in another basket')
  await bring('vault')
  const { outputs } = await list({ basket: 'vault' })
  expect(outputs).toMatchObject([{ satoshis: 900, customInstructions: 'the way in' }])
})
