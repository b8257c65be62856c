// Twetch's own count for an account compared with the chain, and what Twetch says of the account itself.
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { makeSigil } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { isSignedBy } from '../../../network/services/reader/people/twetch-links.ts'
import { MasterWallet } from '../master-wallet.ts'
import { openChain, stranger, walletWith } from '../payments/on-chain.testing.ts'
import { twetchUser } from './on-twetch.testing.ts'
import { isInStep } from './standing.ts'

vi.mock('../limits.ts', async (original) => ({
  ...(await original<typeof import('../limits.ts')>()),
  TWETCH_RESYNC_WAIT_MS: 0,
  TWETCH_TELL_GAP_MS: 0,
}))

const COLLECTION = '7e'.repeat(32)

let network: Network
beforeAll(async () => {
  network = await openChain()
  network.twetch.collections.push({ id: COLLECTION, name: 'Tacos' })
})
afterAll(() => network.close())

test.each([
  [100_000, 95_000, 5_000, true],
  [100_000, 98_999, 0, false],
  [100_000, 99_000, 0, true],
])('Twetch counts %i, the account holds %i and its collectibles %i: in step %s', (twetch, account, nft, inStep) => {
  expect(isInStep(twetch, account, nft)).toBe(inStep)
})

test('Twetch is told of payments as they are made, and later of those it missed, but not of one that another wallet shared', async () => {
  const phrase = generateMnemonic()
  const user = twetchUser(network, phrase, 501)
  const wallet = await walletWith(network, 20_000)
  for (const satoshis of [50_000, 40_000, 30_000]) network.main.pay(user.address, satoshis)
  network.main.mine()
  const account = await wallet.addTwetch(phrase)
  await wallet.refresh()
  const pay = async (satoshis: number) => {
    const { txid } = await wallet.send({ to: await stranger(), satoshis, fromSourceIds: [account.id] })
    await wallet.twetchTold
    return txid
  }
  await pay(5_000)
  expect(await wallet.twetchStanding(account.id)).toMatchObject({ userId: 501, inStep: true })
  const still = await wallet.syncTwetch(account.id)
  expect(still).toMatchObject({ after: still.before, asked: false, looked: 0 })

  network.fault('twetch', { drop: true })
  const missed = [await pay(6_000), await pay(7_000)]
  // The same two phrases in another app, which knows nothing of Twetch's count.
  const elsewhere = new MasterWallet(null)
  const own = wallet.sources.find(({ role }) => role === 'native')
  await elsewhere.addMnemonic(own?.secret ?? '', 'Mine')
  await elsewhere.addMnemonic(phrase, 'Hers')
  await elsewhere.refresh()
  const [hers = 0, mine = 0] = [user.address, (await wallet.receiveAddress()).address].map((address) =>
    elsewhere.utxos.filter((coin) => coin.address === address).reduce((sum, { satoshis }) => sum + satoshis, 0),
  )
  const { txid: joint } = await elsewhere.send({
    to: await stranger(),
    satoshis: Math.max(hers, mine) + 5_000,
    fromSourceIds: elsewhere.sources.map(({ id }) => id),
  })
  network.main.mine()
  expect(await wallet.twetchStanding(account.id)).toMatchObject({ twetchSats: null, inStep: null })

  network.fault('twetch', { refuse: { status: 500 }, only: '/onchain' })
  const steps: string[] = []
  const sync = await wallet.syncTwetch(account.id, (text) => void steps.push(text))
  expect(sync).toMatchObject({ before: { inStep: false }, asked: true, askedStatus: 500, told: 3, toldOk: 3 })
  expect(steps.at(-1)).toBe('Telling Twetch of a payment it missed, 3 of 3')
  const told = network.twetch.accounts.get(501)?.told
  expect(missed.every((txid) => told?.has(txid))).toBe(true)
  expect(told?.has(joint)).toBe(false)

  network.fault('twetch', null)
  expect(await wallet.syncTwetch(account.id)).toMatchObject({ after: { inStep: true }, askedStatus: 200, told: 0 })
})

test('a Twetch account is confirmed and linked with its own keys, and its listed collectibles are added', async () => {
  const phrase = generateMnemonic()
  const user = twetchUser(network, phrase, 502, 'm/0/7')
  const wallet = await walletWith(network, 20_000)
  const { id } = await wallet.addTwetch(phrase, 'Ann')
  const [native = ''] = wallet.sources.map((source) => source.id)

  expect(wallet.twetchWallets()).toMatchObject([
    { sourceId: id, label: 'Ann', accountAddress: user.address, looksLikeTwetch: true, twetch: { userId: 502 } },
  ])
  expect(await wallet.confirmTwetchAccount(id)).toMatchObject({ nftAddress: user.nftAddress, confirmedUserId: 502 })
  await expect(wallet.confirmTwetchAccount(native)).rejects.toThrow('Quenrix never asks Twetch')

  const identity = await stranger()
  const proof = wallet.twetchLinkProof(id, identity, 502, 1_700_000_000.7)
  const message = `quenrix-twetch-link|${identity}|502|1700000000`
  expect(isSignedBy(user.address, message, proof.sig)).toBe(true)
  expect(isSignedBy(user.nftAddress, message, proof.nft?.sig)).toBe(true)
  expect(() => wallet.twetchLinkProof(id, identity, 501, 0)).toThrow('Twetch has not said this wallet is #501')
  expect(() => wallet.twetchLinkProof(native, identity, 502, 0)).toThrow('not a Twetch wallet')

  const [key = ''] = wallet.twetchAccountPublicKeys([id])
  expect(isSignedBy(user.address, 'hi', wallet.signMessageAsTwetchAccountKey(key.toUpperCase(), 'hi', [id]))).toBe(true)
  expect(() => wallet.signMessageAsTwetchAccountKey(key, 'hi', [native])).toThrow('not the Twetch account key')

  const [first = ''] = [user.nftAddress, user.address].map((address) =>
    makeSigil(network.main, address, { metadata: { number: 3 }, collectionId: COLLECTION }),
  )
  expect(await wallet.checkTwetchTokens(id)).toEqual({ listed: 2, added: 2, elsewhere: 0 })
  expect(wallet.sigils.find(({ outpoint }) => outpoint === first)).toMatchObject({ number: 3, sourceId: id })
  expect(await wallet.checkTwetchTokens(id)).toEqual({ listed: 2, added: 0, elsewhere: 0 })
  await expect(wallet.checkTwetchTokens(native)).rejects.toThrow("nothing of Twetch's to check")
})

test('collectibles are added, even if Twetch lists many others where they no longer are', async () => {
  const phrase = generateMnemonic()
  const user = twetchUser(network, phrase, 504)
  const wallet = await walletWith(network, ...Array(41).fill(1_000))
  const { id } = await wallet.addTwetch(phrase)
  const gone = wallet.utxos.map(({ txid, vout }) => ({
    state: { currentOutpoint: `${txid}:${vout}`, ownerAddress: user.nftAddress },
  }))
  await wallet.send({ to: await stranger(), satoshis: 0, sweep: true })
  network.main.mine()
  makeSigil(network.main, user.nftAddress, { metadata: { number: 5 }, collectionId: COLLECTION })
  const { twetchFetch } = wallet
  wallet.twetchFetch = async (url, init) => {
    const answer = await twetchFetch(url, init)
    if (!url.endsWith('/tokens')) return answer
    const { data } = await answer.json()
    return Response.json({ data: [...gone, ...data] })
  }
  expect(await wallet.checkTwetchTokens(id)).toEqual({ listed: 42, added: 1, elsewhere: 0 })
})

test('a Twetch phrase that was added like any other is recognised by its collectibles', async () => {
  const phrase = generateMnemonic()
  const user = twetchUser(network, phrase, 503)
  const wallet = await walletWith(network, 20_000)
  const outpoint = makeSigil(network.main, user.nftAddress, { metadata: { number: 4 }, collectionId: COLLECTION })
  network.main.mine()
  const source = await wallet.addMnemonic(phrase, 'Old phrase')
  await wallet.refresh(undefined, undefined, { full: true })
  expect(source.twetch).toMatchObject({ nftSeen: true, userId: null })
  expect(wallet.sigils.map((sigil) => sigil.outpoint)).toEqual([outpoint])
})
