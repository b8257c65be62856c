/*
 * Runs the Twetch modules against one simulated network, which holds both a chain and a Twetch
 * server. It is opened once and shared, so payments, accounts and collections made by one test are
 * still there in the next. The test phrase yields the keys of user 7, which most of the network
 * tests act for. Coins and records are put straight into the network, then read back through the
 * same functions that the wallet calls. The last two tests only compute: they compare addresses,
 * colours and paths with fixed values.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { sigilScript } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { addressOf } from '../keys/address.ts'
import { loadMnemonic } from '../keys/bip39.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { signMessage } from '../keys/signed-message.ts'
import { testAddressHash, testAddressOf } from '../keys/test-address.ts'
import { unlockerFor } from '../payments/unlock.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { twetchAccountOf, twetchConfirm, twetchNftAddress, twetchProfile, twetchPublicWallet } from './accounts.ts'
import { TWETCH_ACCOUNT_PATH, TWETCH_NFT_PATH, twetchPathsToSearch } from './keys.ts'
import { twetchAllTokens, twetchCollections, twetchToken, twetchTokens } from './market.ts'
import { pictureUrls } from './pictures.ts'
import { postTwetch } from './requests.ts'
import { eggColorAt } from './zevizo.ts'

/**
 * Copied while the module loads, before `beforeAll` replaces the hosts. The picture test needs
 * these values, because it expects the public content servers.
 */
const outside = { ...hosts }
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts({ ...network.hosts, twetchSite: 'https://twetch.example' })
})
afterAll(() => network.close())

const root = loadMnemonic('zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo wrong')
const account = root.at(TWETCH_ACCOUNT_PATH)
const nftAddress = addressOf(root.at(TWETCH_NFT_PATH).publicKey)

test('the number, name, addresses and balance of a Twetch account are read', async () => {
  // The key is given in upper case to show that the case of the hex does not matter.
  const user = await twetchAccountOf(toHex(account.publicKey).toUpperCase())
  expect(user).toBe(7)
  expect(await twetchProfile(7)).toEqual({ id: 7, name: 'Ann', icon: null, publicKey: toHex(account.publicKey) })
  expect(await twetchNftAddress(7)).toEqual({ address: nftAddress, derived: true })
  network.main.pay(addressOf(account.publicKey), 5000)
  expect(await twetchPublicWallet(7)).toMatchObject({ balanceSats: 5000, coinCount: 1 })
  expect(await Promise.all([twetchProfile(8), twetchNftAddress(8), twetchPublicWallet(8)])).toEqual([null, null, null])
  await expect(twetchAccountOf(toHex(publicKeyOf(account.key, false)))).rejects.toThrow('not a compressed public key')
  // One refusal for each of the two calls below. The profile passes the failure on, but the public
  // wallet turns it into null, although user 7 has coins. Callers therefore cannot tell an unknown
  // wallet from a failed request.
  network.fault('twetch', { refuse: { status: 500 }, times: 2 })
  await expect(twetchProfile(7)).rejects.toThrow('Twetch answered 500.')
  expect(await twetchPublicWallet(7)).toBeNull()
})

test('Twetch misses a payment from an account until it is told, and believes only the account itself', async () => {
  const coin = network.main.pay(addressOf(account.publicKey), 3000)
  // Read after the coin has arrived and used as the base for the checks below, so the payment of
  // the earlier test does not matter.
  const known = (await twetchPublicWallet(7))?.balanceSats ?? 0
  const payment = new Transaction()
  payment.addInput({
    sourceTransaction: Transaction.fromBinary(coin.raw),
    sourceOutputIndex: 0,
    unlockingScriptTemplate: unlockerFor(account.key),
  })
  // The coin has 3000 satoshis and 2000 go to the NFT address; the other 1000 are the fee. Nothing
  // returns to the account's own address.
  payment.addOutput({ satoshis: 2000, lockingScript: LockingScript.fromHex(toHex(p2pkhScript(nftAddress))) })
  await payment.sign()
  // The payment goes straight to the chain and Twetch is not told, so the balance it reports stays
  // at the old value.
  const { txid } = network.main.accept(payment.toUint8Array())
  expect((await twetchPublicWallet(7))?.balanceSats).toBe(known)

  const reconcile = (key: Uint8Array) => {
    // The signed text has the same five lines as in `requestTwetch`: method, path, user, time,
    // body. `postTwetch` turns its record into JSON itself, so `body` must be exactly the text it
    // will send, or the signature would not match.
    const [path, ts, body] = ['/v1/wallet/7/reconcile', `${Date.now()}`, JSON.stringify({ txid })] as const
    const sig = signMessage(key, ['POST', path, '7', ts, body].join('\n'))
    const headers = { 'x-twetch-user': '7', 'x-twetch-ts': ts, 'x-twetch-sig': sig }
    return postTwetch(path, { txid }, 20, undefined, headers)
  }
  // The wrong key must be tried first: once the right one has been accepted, the balance has
  // already changed. The whole coin of 3000 is then gone from it, not just the 2000 paid.
  expect((await reconcile(new Uint8Array(32).fill(3))).status).toBe(401)
  expect((await reconcile(account.key)).status).toBe(200)
  expect((await twetchPublicWallet(7))?.balanceSats).toBe(known - 3000)
})

test('Twetch confirms an account by a fresh signature of its key', async () => {
  expect(await twetchConfirm(account.key, nftAddress)).toEqual({ status: 200, userId: 7, existing: true, error: null })
  // This key has no account yet, so confirming it creates one, and the next lookup by public key
  // finds the same user id.
  const stranger = await twetchConfirm(new Uint8Array(32).fill(3), nftAddress)
  expect(stranger).toMatchObject({ status: 200, existing: false })
  expect(await twetchAccountOf(toHex(publicKeyOf(new Uint8Array(32).fill(3))))).toBe(stranger.userId)
  // A refusal is returned, not thrown: the status is kept, the user id is null and the error says
  // why.
  const late = await twetchConfirm(account.key, nftAddress, undefined, 5)
  expect(late).toEqual({ status: 401, userId: null, existing: false, error: 'Twetch answered 401' })
})

test('the collections of Twetch’s market are read, with their pieces, prices and owners', async () => {
  const id = 'ab'.repeat(32)
  // The second id is too short to be a collection id, so the list below has one entry instead of
  // two.
  network.twetch.collections.push({ id, name: 'Tacos' }, { id: 'abcd', name: 'Broken' })
  // 130 pieces are more than the 100 that one request returns, so reading them all takes a second
  // page.
  const scripts = Array.from({ length: 130 }, (_, i) =>
    sigilScript(nftAddress, { collectionId: id, metadata: { name: `Taco #${i + 1}` } }),
  )
  // All pieces are outputs of one transaction: output 0 is Taco #1, and `pieces[4]` is Taco #5,
  // the only one with a price.
  const { txid } = network.main.pay(scripts.map((script) => ({ script, satoshis: 1 })))
  const pieces = scripts.map((_, vout) => `${txid}_${vout}`)
  network.twetch.prices.set(pieces[4] ?? '', 900)
  const collections = await twetchCollections()
  expect(collections).toHaveLength(1)
  expect(collections[0]).toMatchObject({ id, name: 'Tacos', circulating: 130, owners: 1, floorSats: 900, listings: 1 })
  expect((await twetchAllTokens(id)).map(({ outpoint }) => outpoint)).toEqual(pieces)
  expect((await twetchTokens(id, null, 500)).tokens).toHaveLength(100)
  // A limit of 0 is raised to 1, as 500 was cut to 100 above. `next` is then '1', where the
  // following page starts.
  const { tokens, next } = await twetchTokens(id.toUpperCase(), null, 0)
  expect([tokens.map(({ name }) => name), next]).toEqual([['Taco #1'], '1'])
  // 5.9 is cut to 5. Numbers start at 1, so this is `pieces[4]`.
  expect(await twetchToken(id, 5.9)).toEqual({
    owner: { id: 7, name: 'Ann' },
    ownerAddress: nftAddress,
    outpoint: pieces[4],
    priceSats: 900,
  })
  expect(await twetchToken(id, 999)).toBeNull()
  await expect(twetchTokens('tacos')).rejects.toThrow('That is not a collection id.')
})

test('pictures are looked for on the chain and at Twetch, never at addresses of strangers', () => {
  const local = { ...hosts }
  setHosts({ ...outside, twetchMedia: 'https://media.example' })
  const id = 'Ab'.repeat(32)
  const low = id.toLowerCase()
  const bases = ['https://ordinals.gorillapool.io/content/', 'https://ordfs.network/content/']
  const onChain = (name: string) => bases.map((base) => base + name)
  // Ids come out in lower case, with `@` turned into `_` and leading zeros dropped: `_007` becomes
  // `_7`. A web address must use https and a known host, without port, user or query; otherwise
  // the list is empty.
  const cases: [string, string[]][] = [
    [` b://${id}@3 `, onChain(`${low}_3`)],
    [id, onChain(low)],
    [`${id}_007`, onChain(`${low}_7`)],
    [`https://ordfs.network/content/${id}_2`, onChain(`${low}_2`)],
    [`${low}.png`, [`https://media.example/${low}.png`]],
    [`https://media.example/${low}.jpeg`, [`https://media.example/${low}.jpeg`]],
    [`http://ordfs.network/content/${id}`, []],
    [`https://ordfs.network/content/${id}?x=1`, []],
    [`https://ordfs.network:8443/content/${id}`, []],
    [`https://me@ordfs.network/content/${id}`, []],
    [`https://stranger.example/content/${id}`, []],
    [`https://stranger.example/${low}.png`, []],
    ['', []],
    ['taco', []],
  ]
  for (const [reference, urls] of cases) expect([reference, pictureUrls(reference)]).toEqual([reference, urls])
  setHosts(local)
})

test('the colours of Eggs, the paths to search and addresses of the test network are worked out', () => {
  // The output number is hashed along with the txid, so one txid gives many colours, and the same
  // ones in every run.
  const colours = Array.from({ length: 400 }, (_, vout) => eggColorAt('ab'.repeat(32), vout))
  // About 9 percent of the Eggs are pink, 21 percent blue and 70 percent green.
  const share = (colour: string) => colours.filter((one) => one === colour).length / colours.length
  expect([share('Pink'), share('Blue'), share('Green')].map((part) => Math.round(part * 10))).toEqual([1, 2, 7])
  expect(twetchPathsToSearch()).toHaveLength(160)
  expect(twetchPathsToSearch(2).slice(7, 10)).toEqual(['m/0', 'm/0/1', 'm/1/1'])
  expect(testAddressOf('1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH')).toBe('mrCDrCybB6J1vRfbwM5hemdJz73FwDBC8r')
  expect(toHex(testAddressHash('mrCDrCybB6J1vRfbwM5hemdJz73FwDBC8r') ?? new Uint8Array())).toBe(
    '751e76e8199196d454941c45d1b3a323f1433bd6',
  )
  // The two helpers refuse differently: `testAddressHash` returns null for a main network address,
  // while `testAddressOf` throws for a test network one.
  expect(testAddressHash('1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH')).toBeNull()
  expect(() => testAddressOf('mrCDrCybB6J1vRfbwM5hemdJz73FwDBC8r')).toThrow('That is not a main network address.')
})
