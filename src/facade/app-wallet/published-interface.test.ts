// Pages that only know the published interface. The BSV library's own checks judge the results.
import {
  type BEEF,
  type Certificate,
  CompletedProtoWallet,
  Hash,
  MasterCertificate,
  P2PKH,
  PrivateKey,
  PushDrop,
  Transaction,
  Utils,
  VerifiableCertificate,
  WalletClient,
  type WalletInterface,
  type WalletProtocol,
} from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Lane } from '#chain/explorer/scheduler.ts'
import { addressOf } from '#chain/keys/address.ts'
import { BRC29_PROTOCOL } from '#chain/keys/key-paths.ts'
import { headerChainTracker } from '#chain/provenance/header-chain-tracker.ts'
import { fromHex } from '#common/bytes.ts'
import { openChain, paidTo, stranger } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../../network/open.ts'
import { SITE, walletForPage } from './app-wallet.testing.ts'
import { BRC100_METHODS } from './methods.ts'

const THIEF = 'evil.example'
const YES = { approved: true }
const NO = { approved: false }

let network: Network
type Page = Awaited<ReturnType<typeof walletForPage>>
let page = {} as Page

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(async () => {
  page = await walletForPage(network, 200_000)
})

/** The wallet as the library hands it to the code of a site. */
const walletAt = (site: string, { call }: Page = page): WalletInterface =>
  new WalletClient(
    Object.fromEntries(
      BRC100_METHODS.map((method) => [method, (args: object = {}) => call(method, args, site)]),
    ) as unknown as WalletInterface,
    site,
  )

const questions = () => page.asked.splice(0).map(({ reason }) => reason.replace(/ \d+ sat.*/, ''))

test('the receiver of a payment can check and accept it, even if it spends change that is not in a block yet', async () => {
  const receiver = await walletForPage(network)
  const shop = walletAt(SITE)
  const { publicKey: to } = await walletAt(SITE, receiver).getPublicKey({ identityKey: true })
  const { publicKey: senderIdentityKey } = await shop.getPublicKey({ identityKey: true })
  const remittance = { senderIdentityKey, derivationPrefix: 'YQ==', derivationSuffix: 'Yg==' }
  const protocolID: WalletProtocol = [2, BRC29_PROTOCOL[1]]
  const { publicKey } = await shop.getPublicKey({ protocolID, keyID: 'YQ== Yg==', counterparty: to })
  const lockingScript = new P2PKH().lock(addressOf(fromHex(publicKey))).toHex()
  // The second payment spends the change of the first, which is not in a block yet.
  for (const satoshis of [5_000, 6_000]) {
    const { tx = [] } = await shop.createAction({
      description: 'For the tea',
      outputs: [{ lockingScript, satoshis, outputDescription: 'Green tea' }],
      options: { randomizeOutputs: false },
    })
    const { woc } = page.wallet
    const tracker = headerChainTracker(woc.blockHeader, async () => (await woc.chainInfo()).blocks)
    expect(await Transaction.fromAtomicBEEF(tx).verify(tracker)).toBe(true)
    const outputs = [{ outputIndex: 0, protocol: 'wallet payment' as const, paymentRemittance: remittance }]
    await walletAt(SITE, receiver).internalizeAction({ tx, outputs, description: 'For the tea' })
    expect(receiver.wallet.utxos.map((coin) => coin.satoshis)).toContain(satoshis)
  }
})

test('a payment with many outputs is accepted with one question to the explorer, without the output that is already spent', async () => {
  const worker = await walletForPage(network)
  const { publicKey: to } = await walletAt(SITE, worker).getPublicKey({ identityKey: true })
  const { publicKey: senderIdentityKey } = await walletAt(SITE).getPublicKey({ identityKey: true })
  const days = Array.from({ length: 30 }, (_, day) => Utils.toBase64([day]))
  const wages = await Promise.all(
    days.map(async (day) => {
      const key = { protocolID: [2, BRC29_PROTOCOL[1]] as WalletProtocol, keyID: `YQ== ${day}`, counterparty: to }
      const { publicKey } = await walletAt(SITE).getPublicKey(key)
      const lockingScript = new P2PKH().lock(addressOf(fromHex(publicKey))).toHex()
      return { lockingScript, satoshis: 3_000, outputDescription: 'A day' }
    }),
  )
  const { tx = [] } = await walletAt(SITE).createAction({ description: 'Wages', outputs: wages })
  const take = (some: readonly string[]) => {
    const outputs = some.map((derivationSuffix) => ({
      outputIndex: days.indexOf(derivationSuffix),
      protocol: 'wallet payment' as const,
      paymentRemittance: { senderIdentityKey, derivationPrefix: 'YQ==', derivationSuffix },
    }))
    return walletAt(SITE, worker).internalizeAction({ tx, outputs, description: 'Wages' })
  }
  await take(days.slice(0, 1))
  const lockingScript = new P2PKH().lock(await stranger()).toHex()
  await walletAt(SITE, worker).createAction({
    description: 'For the tea',
    outputs: [{ lockingScript, satoshis: 2_900, outputDescription: 'Green tea' }],
  })
  const spentBy = vi.spyOn(worker.wallet.woc, 'spentBy')
  await take(days)
  expect(spentBy).toHaveBeenCalledTimes(1)
  expect(worker.wallet.utxos.filter(({ satoshis }) => satoshis === 3_000)).toHaveLength(29)
})

/** Locks money in a token of the library, and keeps it in a basket if one is named. */
async function keepToken(site: string, protocolID: WalletProtocol, basket?: string) {
  const wallet = walletAt(site)
  const lockingScript = await new PushDrop(wallet).lock([[1, 2, 3]], protocolID, '1', 'self')
  const { txid = '', tx = [] } = await wallet.createAction({
    description: 'A ticket',
    outputs: [
      {
        lockingScript: lockingScript.toHex(),
        satoshis: 60_000,
        outputDescription: 'Ticket',
        ...(basket !== undefined && { basket, customInstructions: 'seat 7' }),
      },
    ],
  })
  return { outpoint: `${txid}.0`, beef: tx }
}

/** Redeems a token in the way that the library tells sites to. */
async function redeem(site: string, protocolID: WalletProtocol, outpoint: string, beef: BEEF, to: string) {
  const wallet = walletAt(site)
  const { signableTransaction } = await wallet.createAction({
    description: 'Redeem the ticket',
    inputBEEF: beef,
    inputs: [{ outpoint, unlockingScriptLength: 73, inputDescription: 'Ticket' }],
    outputs: [{ lockingScript: new P2PKH().lock(to).toHex(), satoshis: 60_000, outputDescription: 'Money back' }],
  })
  if (!signableTransaction) throw new Error('There is nothing to sign.')
  const tx = Transaction.fromAtomicBEEF(signableTransaction.tx)
  const script = await new PushDrop(wallet).unlock(protocolID, '1', 'self').sign(tx, 0)
  const { reference } = signableTransaction
  return wallet.signAction({ reference, spends: { 0: { unlockingScript: script.toHex() } } })
}

test.each([0, 2] as const)('a site redeems its own token with only the usual questions (level %d)', async (level) => {
  const protocolID: WalletProtocol = [level, 'show tickets']
  page.user.answer = () => ({ approved: true, rememberMinutes: null })
  const { outpoint } = await keepToken(SITE, protocolID, 'tickets')
  const listed = await walletAt(SITE).listOutputs({ basket: 'tickets', include: 'entire transactions' })
  expect(listed.outputs).toMatchObject([{ outpoint, satoshis: 60_000, customInstructions: 'seat 7' }])
  questions()
  const to = await stranger()
  const { txid } = await redeem(SITE, protocolID, outpoint, listed.BEEF ?? [], to)
  expect([paidTo(network, to), network.main.tx(txid ?? '')?.txid]).toEqual([60_000, txid])
  expect(questions()).toEqual([
    expect.stringContaining('wants to broadcast a transaction paid for from your wallet'),
    ...(level === 2 ? [`${SITE} wants to sign data.`] : []),
    `${SITE} wants to broadcast a prepared transaction: Redeem the ticket`,
  ])
  expect((await walletAt(SITE).listOutputs({ basket: 'tickets' })).outputs).toEqual([])
  expect(page.app.export().locked?.flatMap(({ outputs }) => Object.keys(outputs))).toEqual([])
})

test('many tickets are redeemed at once without asking the explorer about each', async () => {
  const wallet = walletAt(SITE)
  const ticket = { lockingScript: '7551', satoshis: 1_000, outputDescription: 'Ticket' }
  const { txid, tx = [] } = await wallet.createAction({ description: 'Tickets', outputs: Array(20).fill(ticket) })
  const spentBy = vi.spyOn(page.wallet.woc, 'spentBy')
  const to = await stranger()
  await wallet.createAction({
    description: 'Redeem the tickets',
    inputBEEF: tx,
    inputs: Array.from({ length: 20 }, (_, n) => ({
      outpoint: `${txid}.${n}`,
      unlockingScript: '51',
      inputDescription: 'Ticket',
    })),
    outputs: [{ lockingScript: new P2PKH().lock(to).toHex(), satoshis: 20_000, outputDescription: 'Money back' }],
  })
  expect(paidTo(network, to)).toBe(20_000)
  expect(spentBy.mock.calls.length).toBeLessThan(5)
})

test.each([
  [0, 'tickets'],
  [2, 'tickets'],
  [0, undefined],
] as const)('a site has to ask before it takes the token of another: level %d, basket %s', async (level, basket) => {
  const protocolID: WalletProtocol = [level, 'show tickets']
  const { outpoint } = await keepToken(SITE, protocolID, basket)
  // The thief is connected for a day, and knows everything that is on the chain.
  page.user.answer = () => ({ approved: true, rememberMinutes: 1_440 })
  await walletAt(THIEF).getPublicKey({ identityKey: true })
  page.user.answer = () => NO
  questions()
  const token = network.main.tx(outpoint.slice(0, 64))
  const tx = new Transaction()
  tx.addInput({ sourceTransaction: Transaction.fromBinary([...(token?.raw ?? [])]), sourceOutputIndex: 0 })
  tx.addOutput({ lockingScript: new P2PKH().lock(await stranger()), satoshis: 59_000 })
  const unlock = new PushDrop(walletAt(THIEF)).unlock(protocolID, '1', 'self')
  await expect(unlock.sign(tx, 0)).rejects.toThrow('declined')
  expect(questions()).toEqual([expect.stringContaining('money or tokens that another site keeps for you')])
  page.user.answer = () => YES
  await unlock.sign(tx, 0)
})

test('a site has to ask before it signs for a token whose site was not noted by an older version', async () => {
  const protocolID: WalletProtocol = [0, 'show tickets']
  await keepToken(SITE, protocolID, 'tickets')
  const storage = page.app.export()
  delete storage.locked
  for (const entry of Object.values(storage.baskets)) delete entry.site
  page.user.answer = () => NO
  const signing = { protocolID, keyID: '1', counterparty: 'self', hashToDirectlySign: Hash.sha256([1]) }
  await expect(walletAt(THIEF).createSignature(signing)).rejects.toThrow('declined')
  await walletAt(THIEF).createSignature({ ...signing, keyID: '2' })
})

test('a site has to ask before it signs for a token from an older version, even while the explorer is down', async () => {
  const protocolID: WalletProtocol = [0, 'show tickets']
  const { outpoint } = await keepToken(SITE, protocolID, 'tickets')
  const storage = page.app.export()
  delete storage.locked
  for (const entry of Object.values(storage.baskets)) delete entry.site
  page.wallet.woc.forgetTxs([outpoint.slice(0, 64)])
  page.user.answer = () => NO
  const signing = { protocolID, keyID: '1', counterparty: 'self', hashToDirectlySign: Hash.sha256([1]) }
  const down = { refuse: { status: 503 } }
  for (const fault of [down, null]) {
    network.fault('explorer', fault)
    network.fault('junglebus', fault)
    await expect(walletAt(THIEF).createSignature(signing)).rejects.toThrow('declined')
  }
})

test('a site can open and delete its own things without a question, but has to ask for those of another site', async () => {
  const key = { protocolID: [2, 'my diary'] as WalletProtocol, keyID: '1', counterparty: 'self' }
  const { outpoint: output } = await keepToken(SITE, [2, 'show tickets'], 'tickets')
  const secret = Array.from({ length: 1_000 }, (_, i) => i % 256)
  const { ciphertext } = await walletAt(SITE).encrypt({ ...key, plaintext: secret })
  // The library opens what the browser's own AES sealed.
  expect((await page.app.proto.decrypt({ ...key, ciphertext })).plaintext).toEqual(secret)
  page.user.answer = () => ({ approved: true, rememberMinutes: 1_440 })
  for (const site of [SITE, THIEF]) await walletAt(site).getPublicKey({ identityKey: true })

  page.user.answer = () => NO
  questions()
  const open = (site: string) => walletAt(site).decrypt({ ...key, ciphertext })
  const drop = (site: string) => walletAt(site).relinquishOutput({ basket: 'tickets', output })
  await expect(open(THIEF)).rejects.toThrow('declined')
  await expect(drop(THIEF)).rejects.toThrow('declined')
  expect(questions()).toHaveLength(2)
  expect(await open(SITE)).toEqual({ plaintext: secret })
  page.user.answer = () => YES
  await open(THIEF)
  await open(THIEF)
  expect(questions()).toEqual([
    `${THIEF} wants to open what ${SITE}, or other sites with the same keys, sealed for you.`,
  ])
  await drop(SITE)
  expect([questions(), (await walletAt(SITE).listOutputs({ basket: 'tickets' })).outputs]).toEqual([[], []])
})

test('a verifier can only read the fields of a certificate that were revealed to them', async () => {
  const certifier = new CompletedProtoWallet(PrivateKey.fromRandom())
  const verifier = new CompletedProtoWallet(PrivateKey.fromRandom())
  const wallet = walletAt(SITE)
  const { publicKey: subject } = await wallet.getPublicKey({ identityKey: true })
  const issued = await MasterCertificate.issueCertificateForSubject(
    certifier,
    subject,
    { name: 'Alice', born: '1990' },
    Utils.toBase64(Hash.sha256([7])),
    async () => `${'00'.repeat(32)}.0`,
  )
  const { type, serialNumber, revocationOutpoint, fields, signature = '' } = issued
  const given = { type, serialNumber, certifier: issued.certifier, revocationOutpoint, fields, signature }
  const keyring = { keyringRevealer: 'certifier' as const, keyringForSubject: issued.masterKeyring }
  const asking = { type, certifier: issued.certifier, fields: {}, certifierUrl: 'https://certifier.example' }
  await expect(wallet.acquireCertificate({ ...asking, acquisitionProtocol: 'issuance' })).rejects.toThrow(
    'does not ask certifiers',
  )
  await wallet.acquireCertificate({ ...given, ...keyring, acquisitionProtocol: 'direct' })
  const { publicKey } = await verifier.getPublicKey({ identityKey: true })
  const proving = { certificate: { ...given, subject }, fieldsToReveal: ['name'], verifier: publicKey }
  const { keyringForVerifier } = await wallet.proveCertificate(proving)
  const shown = new VerifiableCertificate(
    type,
    serialNumber,
    subject,
    issued.certifier,
    revocationOutpoint,
    fields,
    keyringForVerifier,
    signature,
  )
  expect(await (shown as Certificate).verify()).toBe(true)
  expect(await shown.decryptFields(verifier)).toEqual({ name: 'Alice' })
  questions()
  await walletAt(THIEF).proveCertificate({ ...proving, fieldsToReveal: [...Array(99).fill('name'), 'born'] })
  expect(questions()).toEqual([expect.stringContaining('wants to reveal name, born from')])
  // Even a site that the user trusts must ask before it reads another site's certificate, but only once for the same
  // fields.
  page.permissions.trustApp(THIEF, 0)
  for (const _ of ['once', 'again']) await walletAt(THIEF).proveCertificate(proving)
  expect(questions()).toEqual([expect.stringMatching(/wants to reveal name from .* gave you/)])
  // Older versions kept certificates without their keys and sites. Such a certificate can prove nothing until the site
  // adds it again.
  for (const kept of page.app.export().certificates) {
    delete kept.keyring
    delete kept.site
  }
  await expect(wallet.proveCertificate(proving)).rejects.toThrow('Add it again')
  await wallet.acquireCertificate({ ...given, ...keyring, acquisitionProtocol: 'direct' })
  expect(await wallet.proveCertificate(proving)).toEqual({ keyringForVerifier: { name: expect.any(String) } })
})

test('a site that asks without end is served one request at a time, and only gets a limited number of keys', async () => {
  const { woc } = page.wallet
  let running = 0
  let most = 0
  let asked = 0
  const lanes = new Set<unknown>()
  const watched =
    <Of, Answer>(ask: (of: Of, lane?: Lane) => Promise<Answer>) =>
    async (of: Of, lane?: Lane) => {
      asked++
      lanes.add(lane)
      most = Math.max(most, ++running)
      return ask(of, lane).finally(() => running--)
    }
  woc.unspentAll = watched(woc.unspentAll)
  woc.unspentFew = watched(woc.unspentFew)
  const sign = (keyID: string) =>
    page.call(
      'createSignature',
      { protocolID: [0, 'endless spam'], keyID, hashToDirectlySign: Hash.sha256([1]) },
      THIEF,
    )
  await Promise.all(Array.from({ length: 30 }, (_, i) => sign(String(i % 15))))
  expect([most, lanes]).toEqual([1, new Set(['soon'])])
  // Keys that are asked to sign at the same time are looked up together.
  expect(asked).toBeLessThan(4)

  page.user.answer = () => NO
  const derive = (i: number, site = THIEF) =>
    page.call('getPublicKey', { protocolID: [0, 'endless spam'], keyID: `key ${i}` }, site)
  for (let i = 0; i < 300; i++) await derive(i)
  await derive(0)
  expect(page.asked.splice(0)).toEqual([])
  for (const site of [THIEF, `www.${THIEF}`, `${THIEF}:81`]) await expect(derive(300, site)).rejects.toThrow('declined')

  // Without a limit, the wallet would forget addresses that other sites gave out, and the money that comes there.
  page.permissions.trustApp(THIEF, 0)
  page.asked.length = 0
  const ends = await Promise.allSettled(Array.from({ length: 1_100 }, (_, i) => derive(i)))
  expect(ends.filter(({ status }) => status === 'rejected')).toHaveLength(100)
  expect(page.asked[0]?.reason).toContain('more than 1000 addresses')
})
