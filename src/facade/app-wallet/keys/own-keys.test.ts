// A page asks for keys of the identity. The user has connected it, and allowed nothing more.
import '../../../../test/page-in-node.ts'
import { P2PKH, PrivateKey, ProtoWallet, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { BRC29_PROTOCOL } from '#chain/keys/key-paths.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { openChain } from '#engine/payments/on-chain.testing.ts'
import { sigilScript } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { SITE, walletForPage } from '../app-wallet.testing.ts'
import { QuenrixBRC100Wallet } from '../app-wallet.ts'

const NO = { approved: false }
/**
 * A yes that is remembered for 1,440 minutes, which is one day, so the same question isn't asked
 * again within a test.
 */
const KEPT = { approved: true, rememberMinutes: 1_440 }
/**
 * 32 bytes, the length of a SHA-256 digest, as a page passes it when it wants a hash signed as it
 * stands.
 */
const HASH = Array(32).fill(1)

let network: Network
/**
 * Destructuring an empty object only declares the variables with their types. They hold nothing
 * until beforeEach fills them, so don't read them outside a test or a function it calls.
 */
let { wallet, app, permissions, asked, user, call } = {} as Awaited<ReturnType<typeof walletForPage>>

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(async () => {
  ;({ wallet, app, permissions, asked, user, call } = await walletForPage(network))
  // Say yes just long enough to connect the site, then empty the list of questions and switch to
  // no. Each test thus starts with a connected site, counts only its own questions, and sees any
  // unexpected question as a rejected call.
  user.answer = () => KEPT
  await call('getPublicKey', { identityKey: true })
  asked.length = 0
  user.answer = () => NO
})

const someone = () => PrivateKey.fromRandom().toPublicKey().toString()

test('a page has to ask before it signs for money that waits in the message box', async () => {
  const payer = new ProtoWallet(PrivateKey.fromRandom())
  const { publicKey: counterparty } = await payer.getPublicKey({ identityKey: true })
  // The wallet has not received the money yet, so it does not know that this key holds any.
  const key = { protocolID: BRC29_PROTOCOL, keyID: 'YQ== Yg==', counterparty }
  // The user's answer is no, so "declined" shows that a question was asked. A flat refusal would
  // carry another message.
  await expect(call('createSignature', { ...key, hashToDirectlySign: HASH })).rejects.toThrow('declined')
  expect(asked[0]?.reason).toContain('payments that people made out to you')
})

test('a page cannot forge the address book that the user’s devices share', async () => {
  // Even a trusted site is turned away here, and the error is not "declined": the wallet refuses
  // by itself, so no yes from the user could open this key.
  permissions.trustApp(SITE, 0)
  const key = { protocolID: [2, ' Quenrix Address Book'], keyID: 'seal', counterparty: 'self' }
  await expect(call('encrypt', { ...key, plaintext: [1] })).rejects.toThrow("the wallet's own")
})

test('a page cannot read the user’s message box, move it elsewhere, or open it in their name', async () => {
  const host = someone()
  const signIn = { protocolID: [2, 'auth message signature'], keyID: 'a b', data: [1] }
  // The wallet itself signs in at the host first. That is what sets this host apart from the
  // server at the end of the test, where the same kind of signature raises no question.
  await app
    .ownPeerWallet()
    .createSignature({ ...signIn, protocolID: [2, 'auth message signature'], counterparty: host })
  const { ciphertext } = await app.proto.encrypt({
    protocolID: [1, 'messagebox'],
    keyID: '1',
    counterparty: host,
    plaintext: [1],
  })
  const tries = [
    call('decrypt', { protocolID: [1, 'messagebox'], keyID: '1', counterparty: host, ciphertext }),
    call('createSignature', { protocolID: [1, 'messagebox advertisement'], keyID: '1', data: [1] }),
    call('createSignature', { ...signIn, counterparty: host }),
  ]
  for (const one of tries) await expect(one).rejects.toThrow('declined')
  // One question for each of the three calls: none was let through silently, and no answer covered
  // two of them.
  expect(asked).toHaveLength(3)
  // A page signs in at its own servers without a question.
  await call('createSignature', { ...signIn, counterparty: someone() })
  // Still three, so the sign-in at an unrelated server added no question, although the standing
  // answer is no.
  expect(asked).toHaveLength(3)
})

test('a site has to ask before it signs in where another site does, and again after the user revoked it', async () => {
  const OTHER = 'thief.example'
  permissions.trustApp(OTHER, 0)
  const bank = someone()
  const shop = someone()
  const signIn = (counterparty: string, site: string) =>
    call('createSignature', { protocolID: [2, 'auth message signature'], keyID: 'a b', data: [1], counterparty }, site)
  // The bank comes twice, to show that a site can return to its own server without a question.
  for (const server of [bank, bank, shop]) await signIn(server, SITE)
  expect(asked).toEqual([])
  // The same key in capital letters is still the same server. A comparison of the bare text would
  // miss it and let the other site in.
  await expect(signIn(bank.toUpperCase(), OTHER)).rejects.toThrow('declined')
  expect(asked[0]?.reason).toContain(`sign in as you wherever ${SITE} does`)
  user.answer = () => ({ approved: true })
  // Nobody can tell a site's servers apart, so one question covers them all.
  await Promise.all([shop, bank].map((server) => signIn(server, OTHER)))
  // The yes lasts beyond the calls that were waiting for it, and also covers a server that no site
  // has used before.
  for (const server of [shop, bank, someone()]) await signIn(server, OTHER)
  await signIn(shop, SITE)
  // Two in all: the one declined for the bank, and the one approved for the shop and the bank
  // together.
  expect(asked).toHaveLength(2)
  user.answer = () => NO
  // Revoking has to drop the earlier yes as well. Trusting the site again must not bring it back,
  // so the next sign-in asks anew.
  permissions.revokeOriginator(OTHER)
  permissions.trustApp(OTHER, 0)
  await expect(signIn(shop, OTHER)).rejects.toThrow('declined')
})

test('other sites cannot open what a site sealed, even if it had signed in at a hundred servers before', async () => {
  const OTHER = 'thief.example'
  permissions.trustApp(OTHER, 0)
  const signIn = { protocolID: [2, 'auth message signature'], keyID: 'a b', data: [1] }
  // Each round uses a new counterparty, so a hundred different keys are in use before the site
  // seals anything. If they crowded out the note about the key used next, the other site could
  // open the diary.
  for (let n = 0; n < 100; n++) await call('createSignature', { ...signIn, counterparty: someone() })
  const key = { protocolID: [2, 'tea diary'], keyID: '1', counterparty: 'self' }
  const { ciphertext } = (await call('encrypt', { ...key, plaintext: [1] })) as { ciphertext: number[] }
  await expect(call('decrypt', { ...key, ciphertext }, OTHER)).rejects.toThrow('declined')
})

test('a yes to signing with one key that holds coins does not cover another key', async () => {
  // The two keys differ only in their keyID, so a yes that was remembered by protocol alone would
  // wrongly cover both.
  const keys = ['1', '2'].map((keyID) => ({ protocolID: [0, 'prize draw'], keyID, counterparty: 'self' }))
  for (const key of keys) {
    const { publicKey } = await call('getPublicKey', key)
    network.main.pay(addressOf(fromHex(publicKey)), 5_000)
  }
  // Mine and refresh first, so that the wallet itself knows of the coins on both keys.
  network.main.mine()
  await wallet.refresh()
  const sign = (n: number) => call('createSignature', { ...keys[n], hashToDirectlySign: HASH })
  user.answer = () => KEPT
  await sign(0)
  await sign(0)
  // Two signatures but one question: the kept yes covers the second use of the same key.
  expect(asked).toHaveLength(1)
  user.answer = () => NO
  await expect(sign(1)).rejects.toThrow('declined')
})

test('a page has to ask before it signs with a key whose coins the wallet has not read yet', async () => {
  const key = { protocolID: [0, 'prize draw'], keyID: '1', counterparty: 'self' }
  const { publicKey } = await call('getPublicKey', key)
  const address = addressOf(fromHex(publicKey))
  // Nothing lies at the address yet, so this passes without a question even though the answer
  // would be no. The later refusals therefore come from the money, not from the key.
  await call('createSignature', { ...key, hashToDirectlySign: HASH })

  // The page makes the wallet pay to this key, and signs before any service knows the transaction.
  user.answer = () => ({ approved: true })
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  await wallet.refresh()
  const outputs = [{ lockingScript: new P2PKH().lock(address).toHex(), satoshis: 20_000 }]
  // With noSend the transaction is made but not broadcast, so a look-up on the chain can't find
  // the 20,000 satoshis. Only the wallet knows of them.
  await call('createAction', { outputs, options: { noSend: true } })
  user.answer = () => NO
  await expect(call('createSignature', { ...key, hashToDirectlySign: HASH })).rejects.toThrow('declined')

  // Somebody else pays to another key.
  const other = { ...key, keyID: '2' }
  const { publicKey: second } = await call('getPublicKey', other)
  network.main.pay(addressOf(fromHex(second)), 5_000)
  // Data is hashed with SHA-256 before it is signed, while a transaction's signature hash is
  // SHA-256 applied twice. So 32 bytes given as data may be the result of the first round, and the
  // signature could spend coins just as one over a given hash could.
  for (const what of [{ hashToDirectlySign: HASH }, { data: HASH }])
    await expect(call('createSignature', { ...other, ...what })).rejects.toThrow('declined')
  // Three bytes can't be such a first-round hash, so the same key signs them without a question
  // although it holds money.
  await call('createSignature', { ...other, data: [1, 2, 3] })
})

test('a page has to ask before it signs with a key that holds a piece, even if the explorer does not list it', async () => {
  // The name of each case serves as its keyID too, so each asset lies at an address of its own and
  // the first can't cause the refusal of the second.
  for (const [keyID, scriptAt] of Object.entries({
    picture: (address: string) => fromHex(inscriptionScriptHex(address, 'text/plain', utf8('hi'))),
    sigil: (address: string) => sigilScript(address, { metadata: { name: 'Taco' }, collectionId: '7e'.repeat(32) }),
  })) {
    const key = { protocolID: [0, 'prize draw'], keyID, counterparty: 'self' }
    const { publicKey } = await call('getPublicKey', key)
    network.main.pay([{ script: scriptAt(addressOf(fromHex(publicKey))), satoshis: 1 }])
    await expect(call('createSignature', { ...key, hashToDirectlySign: HASH }), keyID).rejects.toThrow('declined')
  }
})

test('after a restart, a page still has to ask before it signs in at a server that the app uses', async () => {
  const host = someone()
  const signIn = {
    protocolID: [2, 'auth message signature'] as [2, string],
    keyID: 'a b',
    counterparty: host,
    data: [1],
  }
  await app.ownPeerWallet().createSignature(signIn)
  // Dropping the loaded modules and importing again gives a fresh copy with empty memory, as after
  // a restart. The host is recognised only if the sign-in was noted somewhere that outlives the
  // module. An import at the top of the file would not show this.
  vi.resetModules()
  const { isGuarded } = await import('../permissions/protected-keys.ts')
  expect(isGuarded({ ...signIn, action: 'protocol', signing: true })).toBe(true)
})

test('a yes to signing as one identity does not cover another one', async () => {
  const sign = () => call('createSignature', { protocolID: [0, 'morvik identity'], keyID: '1', data: [1] })
  user.answer = () => KEPT
  await sign()
  await sign()
  expect(asked).toHaveLength(1)
  // Only the root key differs. Both identities share the wallet and the permissions, so the kept
  // yes is within reach and must be told apart by identity.
  const other = new QuenrixBRC100Wallet({
    rootKey: Uint8Array.from(PrivateKey.fromRandom().toArray('be', 32)),
    wallet,
    permissions,
  })
  user.answer = () => NO
  const key = { protocolID: [0, 'morvik identity'], keyID: '1', data: [1] }
  await expect(other.call('createSignature', key, SITE)).rejects.toThrow('declined')
})

test('sites do not see what was done with another identity of the user', async () => {
  user.answer = () => KEPT
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  await wallet.refresh()
  const lockingScript = new P2PKH().lock((await wallet.receiveAddress()).address).toHex()
  // One payment into a basket fills two of the lists checked below, the actions and the outputs.
  await call('createAction', { outputs: [{ lockingScript, satoshis: 900, basket: 'tea' }] })
  // Without a signature there is nothing to verify, so the certificate is kept even though the
  // certifier is a random key.
  await call('acquireCertificate', { type: 'member', certifier: someone(), fields: {} })
  const rootKey = Uint8Array.from(PrivateKey.fromRandom().toArray('be', 32))
  // The other identity starts with a copy of everything the first one stored. Its lists must come
  // out empty because entries are matched to the identity, not because there is nothing in
  // storage.
  const other = new QuenrixBRC100Wallet({ rootKey, wallet, permissions, storage: app.export() })
  const lists = [
    ['listActions', {}, 'totalActions'],
    ['listCertificates', {}, 'totalCertificates'],
    ['listOutputs', { basket: 'tea' }, 'totalOutputs'],
  ] as const
  for (const [method, args, total] of lists)
    for (const [one, count] of [
      [app, 1],
      [other, 0],
    ] as const)
      expect([method, await one.call(method, args, SITE)]).toMatchObject([method, { [total]: count }])
})

test('a site does not learn under which key another one knows the user', async () => {
  const key = { protocolID: [1, 'yours tagged key'], keyID: 'shop.example|login|1' }
  // The refusal comes from the wallet and not from the user's no, so the page can't get this key
  // by asking nicely or often.
  await expect(call('getPublicKey', key)).rejects.toThrow("is the wallet's own")
})

test("no page gets the key of the user's own sites", async () => {
  const key = { protocolID: [2, 'Quenrix SITE'], keyID: '1', counterparty: 'self', verifier: someone() }
  // Revealing the key linkage is a second way to tell a verifier about the key, so it has to be
  // closed along with the direct one.
  for (const method of ['getPublicKey', 'revealSpecificKeyLinkage'] as const)
    await expect(call(method, key)).rejects.toThrow("is the wallet's own")
})

test('a payment that was already spent does not count again when a page brings it a second time', async () => {
  const sender = PrivateKey.fromRandom()
  const counterparty = sender.toPublicKey().toString()
  const { publicKey } = await app.proto.getPublicKey({
    protocolID: [2, BRC29_PROTOCOL[1]],
    keyID: 'YQ== Yg==',
    counterparty,
    forSelf: true,
  })
  // Pays to the key that the user derives for this sender. Its keyID is the prefix and the suffix
  // from the remittance, joined by a space.
  const paid = network.main.pay(addressOf(fromHex(publicKey)), 30_000)
  const { raw } = paid
  const remittance = { senderIdentityKey: counterparty, derivationPrefix: 'YQ==', derivationSuffix: 'Yg==' }
  const take = () =>
    call('internalizeAction', {
      tx: Transaction.fromBinary([...raw]).toAtomicBEEF(true),
      outputs: [{ outputIndex: 0, protocol: 'wallet payment', paymentRemittance: remittance }],
      description: 'Thanks',
    })
  await take()
  expect(wallet.utxos).toHaveLength(1)
  // The wallet holds just this one coin of 30,000, so sending 20,000 has to spend it.
  await wallet.sendToScripts([{ lockingScript: new P2PKH().lock(sender.toAddress()).toHex(), satoshis: 20_000 }])
  // The wallet does not remember its payments for ever.
  for (const lists of [wallet.ourPays, wallet.spentByUs]) lists.clear()
  const before = wallet.utxos
  // The page still gets a normal acceptance, but the coins stay as they were. Counting the payment
  // again would add 30,000 satoshis that are already gone.
  expect(await take()).toEqual({ accepted: true })
  expect(wallet.utxos).toEqual(before)
})
