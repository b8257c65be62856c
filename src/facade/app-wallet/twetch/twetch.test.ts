/*
 * Runs the Twetch methods of the app wallet as a page would call them, against a test network with
 * one Twetch user, and then tests the request parsers and the link notes more directly. The tests
 * share one network, one wallet and one list of the questions asked, all set up before the first
 * test. Every question is approved, so a refusal seen here comes from the wallet's own checks and
 * not from the user.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { toHex } from '#common/bytes.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { fund, openChain, stranger, walletWith } from '#engine/payments/on-chain.testing.ts'
import { twetchUser } from '#engine/twetch/on-twetch.testing.ts'
import { makeSigil, sigilScript } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { isSignedBy } from '../../../../network/services/reader/people/twetch-links.ts'
import { QuenrixBRC100Wallet } from '../app-wallet.ts'
import type { AppMethod } from '../methods.ts'
import { PermissionManager } from '../permissions/manager.ts'
import { readsAgain, readTransfer } from './request-text.ts'

const SITE = 'tacos.example'
const USER = 601
/**
 * The collection id is 64 lowercase hex characters, the only form that readTransfer accepts.
 */
const TACO = { metadata: { name: 'Taco', number: 12 }, collectionId: '7e'.repeat(32) }

let network: Network
let wallet: MasterWallet
let app: QuenrixBRC100Wallet
let user: ReturnType<typeof twetchUser>
/**
 * Grows through the whole run, so tests look at the last entry or empty the list first.
 */
const asked: PermissionRequest[] = []

beforeAll(async () => {
  network = await openChain()
  const phrase = generateMnemonic()
  user = twetchUser(network, phrase, USER)
  wallet = await walletWith(network, 20_000)
  const { id } = await wallet.addTwetch(phrase)
  // Makes the Twetch wallet the only source for apps. The signing code looks for keys in these
  // sources alone, so without this line it might not find the user's.
  wallet.updateSettings({ appSpendingSourceIds: [id] })
  network.main.pay(user.address, 50_000)
  const permissions = new PermissionManager([], async (request) => {
    asked.push(request)
    return { approved: true }
  })
  app = new QuenrixBRC100Wallet({ rootKey: wallet.identityRootKey(), wallet, permissions })
})
afterAll(() => network.close())

// biome-ignore lint/suspicious/noExplicitAny: each test knows what its call answers.
const call = (method: AppMethod, args: Record<string, unknown>): Promise<any> => app.call(method, args, SITE)
/**
 * The fields of the body must stay in this order, because readTransfer compares the text with its
 * own JSON.stringify. The user goes into both the third line and the body, so a changed user still
 * passes the parser and reaches the later checks.
 */
const transferText = (txHex: string, { collection = TACO.collectionId, number = 12, user = USER } = {}) =>
  ['POST', '/v1/tokens/transfer', user, Date.now(), JSON.stringify({ userId: user, collection, number, txHex })].join(
    '\n',
  )

test('the wallet only signs a transfer for Twetch if it has just moved that collectible for the site', async () => {
  const outpoint = makeSigil(network.main, user.nftAddress, TACO)
  network.main.mine()
  await fund(network, wallet)
  // The collectible was put on the chain behind the wallet's back, so the wallet has to look again
  // before it can count it as held.
  await wallet.refresh(undefined, undefined, { full: true })
  expect(await call('getTwetchUserId', { outpoint })).toEqual({ twetchUserId: USER })

  const to = await stranger()
  // Besides making the payment, this leaves the note of the move that signTwetchRequest looks up
  // by txid.
  const { txid } = await call('createAction', {
    description: 'A taco for you',
    inputs: [{ outpoint: outpoint.replace('_', '.'), sigilCollectionId: TACO.collectionId }],
    outputs: [{ lockingScript: toHex(sigilScript(to, TACO)), satoshis: 1_000 }],
  })
  expect(asked.at(-1)?.reason).toContain(
    `to ${to}, with 1 input it names (an ordinal you hold, or a listing it buys) (the Sigil Taco to ${to})`,
  )
  // If the transaction were missing, the hex would be empty, and readTransfer would refuse it as
  // carrying no transaction.
  const txHex = toHex(network.main.tx(txid)?.raw ?? new Uint8Array())
  const message = transferText(txHex)
  const { signature } = await call('signTwetchRequest', { twetchUserId: USER, message })
  expect(isSignedBy(user.address, message, signature)).toBe(true)

  // Same transaction and collection, but number 13 where 12 was moved, so no noted collectible
  // matches. The page is told "declined" although the question was approved.
  const other = { twetchUserId: USER, message: transferText(txHex, { number: 13 }) }
  await expect(call('signTwetchRequest', other)).rejects.toThrow('declined')
  expect(asked.at(-1)?.title).toBe('A site asked for a Twetch signature Quenrix will not give')
  // The text is consistent and the move is real, so this gets as far as Twetch, which names 601
  // and not 7 as the key's account.
  const stolen = { twetchUserId: 7, message: transferText(txHex, { user: 7 }) }
  await expect(call('signTwetchRequest', stolen)).rejects.toThrow("Twetch does not say the key for it is user 7's")
})

test('if one payment moves two collectibles to two people, the question names both as the new owner', async () => {
  const tacos = [21, 22].map((number) => ({ ...TACO, metadata: { name: 'Taco', number } }))
  const held = tacos.map((taco) => makeSigil(network.main, user.nftAddress, taco))
  network.main.mine()
  await fund(network, wallet)
  await wallet.refresh(undefined, undefined, { full: true })
  const people = await Promise.all(tacos.map(stranger))
  const { txid } = await call('createAction', {
    description: 'Tacos for you two',
    inputs: held.map((outpoint) => ({
      outpoint: outpoint.replace('_', '.'),
      sigilCollectionId: TACO.collectionId,
    })),
    outputs: tacos.map((taco, at) => ({ lockingScript: toHex(sigilScript(people[at] ?? '', taco)), satoshis: 1_000 })),
  })
  const txHex = toHex(network.main.tx(txid)?.raw ?? new Uint8Array())
  // Both requests carry the same transaction. The number picks the collectible named in the
  // question, but the new owner is given as both addresses joined by "or".
  for (const number of [21, 22]) {
    await call('signTwetchRequest', { twetchUserId: USER, message: transferText(txHex, { number }) })
    expect(asked.at(-1)?.reason).toContain(`Taco #${number} went to ${people.join(' or ')}, in`)
  }
})

test("a site can read the list of the user's Twetch account, but learns nothing about things that the wallet does not hold", async () => {
  // The empty last item gives the text its closing line break, and so the fifth, empty line that
  // readsAgain requires.
  const message = ['GET', `/v1/wallet/${USER}/onchain?sync=1`, USER, Date.now(), ''].join('\n')
  const { signature } = await call('signTwetchRequest', { twetchUserId: USER, message })
  expect(isSignedBy(user.address, message, signature)).toBe(true)
  // Loses only the next request to Twetch, which is the one that asks whose key it is. The same
  // message can be used again, as its time is still within ten minutes.
  network.fault('twetch', { drop: true, times: 1 })
  await expect(call('signTwetchRequest', { twetchUserId: USER, message })).rejects.toThrow('could not be reached')
  // A well-formed outpoint that the wallet does not hold gets past the format check and is refused
  // only after the user has been told.
  await expect(call('getTwetchUserId', { outpoint: `${'ab'.repeat(32)}.0` })).rejects.toThrow('declined')
})

test('a site cannot find out the Twetch account of the user by trying them all', async () => {
  for (const twetchUserId of [5, USER]) {
    // Emptied for each account, so the comparison below proves that exactly one question was
    // asked, with the same wording for a foreign account as for the user's own.
    asked.length = 0
    await call('resyncTwetch', { twetchUserId }).catch(() => {})
    expect(asked.map(({ title }) => title)).toEqual([`Sync your Twetch wallet with the chain for @${twetchUserId}`])
  }
  await expect(call('resyncTwetch', { twetchUserId: 5 })).rejects.toThrow("not Twetch account 5's")
})

const NOW = String(Date.now())
/**
 * An override keeps its field's place, so `{ userId: 6 }` gets past the order check and fails on
 * the user. A new field such as `pay` is added at the end and fails the order check itself. The
 * default "00" is valid hex but no transaction, so the plain body fails only at the last step.
 */
const body = (more: object = {}) =>
  JSON.stringify({ userId: 5, collection: '7e'.repeat(32), number: 1, txHex: '00', ...more })
// Each row is correct up to the check it is meant to fail, since readTransfer reports the first
// problem it meets. The old time is 601 seconds back, one second past the limit.
test.each<[string, string[], string]>([
  ['two lines', ['POST', '/v1/tokens/transfer'], 'is not five lines'],
  ['another path', ['POST', '/v1/pay', '5', NOW, body()], 'is POST /v1/pay, not POST'],
  ['another user', ['POST', '/v1/tokens/transfer', '6', NOW, body()], 'is for Twetch user 6, not 5'],
  ['an old time', ['POST', '/v1/tokens/transfer', '5', String(Number(NOW) - 601_000), body()], 'is not timed now'],
  ['a time in seconds', ['POST', '/v1/tokens/transfer', '5', NOW.slice(0, 10), body()], 'is not timed now'],
  ['a blank in the body', ['POST', '/v1/tokens/transfer', '5', NOW, ` ${body()}`], 'in that order'],
  ['one field more', ['POST', '/v1/tokens/transfer', '5', NOW, body({ pay: 1 })], 'in that order'],
  ['another user in the body', ['POST', '/v1/tokens/transfer', '5', NOW, body({ userId: 6 })], 'names user 6'],
  ['no transaction', ['POST', '/v1/tokens/transfer', '5', NOW, body()], 'carries a transaction that does not read'],
])('a transfer with %s is not signed', (_, lines, why) => expect(() => readTransfer(lines.join('\n'), 5)).toThrow(why))

test.each<[string[], string]>([
  [['GET', '/v1/wallet/6/onchain', '5', NOW, ''], 'is GET /v1/wallet/6/onchain, not GET /v1/wallet/5/onchain'],
  [['GET', '/v1/wallet/5/onchain', '5', NOW, '{}'], 'has a body'],
  [['GET', '/v1/wallet/5/onchain', '5', '1', ''], 'is not timed now'],
])('the request to read %o is not signed', (lines, why) => expect(() => readsAgain(lines.join('\n'), 5)).toThrow(why))

test('a new link to a Twetch account is listed before the reader knows it, and a removed one disappears at once', async () => {
  const link = (user: number, t: number, more: object = {}) => ({
    user,
    t,
    txid: 'ab'.repeat(32),
    via: 'payment',
    ...more,
  })
  // Stands in for the reader and lists accounts 1 and 2, both at time 100.
  const fetchFn = async () => Response.json({ links: [link(1, 100), link(2, 100)] })
  const parts = { rootKey: wallet.identityRootKey(), wallet, permissions: app.permissions }
  // A second app with its own fetchFn, so the made-up answers do not reach the shared one.
  const own = new QuenrixBRC100Wallet({ ...parts, fetchFn })
  // The four notes cover one case each. Account 1 is removed at 100, not earlier than its link, so
  // it disappears. Account 2 was removed at 99, before its link at 100, so it stays. Account 3 is
  // not listed by the reader and shows up uncounted. Account 4 has a txid that is too short, so it
  // is never noted.
  await own.noteTwetchLink(link(1, 100, { un: true }))
  await own.noteTwetchLink(link(2, 99, { un: true }))
  await own.noteTwetchLink(link(3, 50))
  await own.noteTwetchLink({ ...link(4, 50), txid: 'ab' })
  const { links } = (await own.call('getTwetchLink', {}, SITE)) as { links: { user: number; counted: boolean }[] }
  expect(links.map(({ user, counted }) => [user, counted])).toEqual([
    [2, true],
    [3, false],
  ])
})
