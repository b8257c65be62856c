// What a page must not find out unless the user allows it.
import { PrivateKey, PublicKey, Transaction } from '@bsv/sdk'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ordLockScript } from '#chain/scripts/listings/ordlock-v1.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import type { Mnee } from '#chains/mnee/mnee.ts'
import { toHex } from '#common/bytes.ts'
import { pause } from '#common/clock.ts'
import { openChain } from '#engine/payments/on-chain.testing.ts'
import { inscribe, makeSigil, makeToken } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { SITE, walletForPage } from './app-wallet.testing.ts'
import { APP_METHODS, YOURS_METHODS } from './methods.ts'
import { YoursBridge } from './yours/bridge.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

const PAPER = PrivateKey.fromRandom().toWif()
const someone = PrivateKey.fromRandom().toPublicKey().toString()

test('a page without permissions gets the same answers from every user', async () => {
  const rich = await walletForPage(network, 100_000, 90_000, 80_000, 70_000)
  const poor = await walletForPage(network)
  const { address } = await rich.wallet.receiveAddress()
  const [coin] = rich.wallet.utxos
  const metadata = { name: 'Taco', number: 1 }
  const outpoints = [
    `${coin?.txid}_${coin?.vout}`,
    inscribe(network.main, address),
    makeToken(network.main, address),
    makeSigil(network.main, address, { metadata: { ...metadata, collection: 'Tacos' } }),
    makeSigil(network.main, address, { metadata, collectionId: '7e'.repeat(32) }),
    makeSigil(network.main, address, { metadata, issuer: someone }),
    `${network.main.pay([{ script: ordLockScript(address, address, 5_000), satoshis: 1 }]).txid}_0`,
    `${network.main.pay([{ script: ordLockScript(address, address, 5_000), satoshis: 1 }]).txid}_7`,
    'nonsense',
  ]
  network.main.mine()
  await rich.wallet.refresh(undefined, undefined, { full: true })
  const lockingScript = toHex(p2pkhScript(address))
  const output = { lockingScript, satoshis: 900, basket: 'tea', customInstructions: 'where' }
  const { txid, tx } = await rich.call('createAction', { outputs: [output], labels: ['tea'] }, 'friend.example')
  const { txid: held } = await rich.call(
    'createAction',
    { outputs: [output], options: { noSend: true } },
    'friend.example',
  )
  const later = { outputs: [output], options: { signAndProcess: false } }
  const { signableTransaction } = await rich.call('createAction', later, 'friend.example')
  await rich.call('acquireCertificate', { type: 'member', certifier: someone, fields: {} }, 'friend.example')
  const paper = await poor.wallet.addWif(PAPER, 'Paper')
  poor.wallet.updateSettings({ identitySourceId: paper.id, appSpendingSourceIds: [paper.id] })

  const users = [rich, poor].map(({ wallet, permissions, app, asked, user }) => {
    user.answer = () => ({ approved: false })
    const parts = { wallet, permissions, satsPerUsd: async () => 1, onChange() {}, mnee: {} as Mnee }
    const yours = new YoursBridge({ ...parts, profile: async () => ({ displayName: '', avatar: '' }) })
    return async (method: string, args: object) => {
      asked.length = 0
      // After ten refusals, a site is silenced.
      const site = `${Math.random()}.example`
      const call = (APP_METHODS as readonly string[]).includes(method)
        ? app.call(method as 'getHeight', JSON.parse(JSON.stringify(args)), site)
        : yours.call(method, args, site)
      const answer = await call.catch((error) => [error.code, error.message])
      return JSON.stringify([answer, asked.length]).replaceAll(site, SITE)
    }
  })

  const outpoint = fc.constantFrom(...outpoints, `${txid}_0`)
  const input = fc.record({
    outpoint: outpoint.map((one) => one.replace('_', '.')),
    unlock: fc.constantFrom({}, { unlockingScriptLength: 108 }, { unlockingScript: '51' }),
  })
  const args = fc.record({
    outpoint,
    output: outpoint.map((one) => one.replace('_', '.')),
    reference: fc.constantFrom(signableTransaction.reference, held, 'x'),
    basket: fc.constantFrom('tea', 'default', '1sat', 'sigils'),
    challenge: fc.constant('a'.repeat(20)),
    twetchUserId: fc.constant(5),
    identityKey: fc.boolean(),
    protocolID: fc.constantFrom([1, 'some page'], [2, 'morvik dm'], [2, 'auth message signature']),
    keyID: fc.constant('1'),
    counterparty: fc.constantFrom('self', 'anyone', someone),
    verifier: fc.constant(someone),
    data: fc.constant([1, 2, 3]),
    plaintext: fc.constant([1, 2, 3]),
    ciphertext: fc.constant([1, 2, 3]),
    hmac: fc.constant([1, 2, 3]),
    signature: fc.constant([1, 2, 3]),
    type: fc.constant('member'),
    serialNumber: fc.constant('1'),
    certifier: fc.constant(someone),
    height: fc.constant(1),
    address: fc.constant(address),
    tx: fc.constant(tx),
    inputs: fc.array(
      input.map(({ outpoint, unlock }) => ({ outpoint, ...unlock })),
      { maxLength: 2 },
    ),
    outputs: fc.constantFrom([{ lockingScript, satoshis: 5 }], [{ lockingScript, satoshis: 5_000_000 }], []),
    options: fc.constantFrom({}, { noSend: true }, { sendWith: [held] }, { signAndProcess: false }),
  })
  const method = fc.constantFrom(...APP_METHODS, ...YOURS_METHODS, ...Array(40).fill('createAction'))
  await fc.assert(
    fc.asyncProperty(method, args, async (method, args) => {
      const one = await users[0]?.(method, args)
      const other = await users[1]?.(method, args)
      expect(one).toBe(other)
    }),
    { numRuns: 1_000 },
  )
}, 100_000)

test('a page cannot work out who its visitor is from the two halves of a shared key', async () => {
  const { app, asked, user, call } = await walletForPage(network)
  user.answer = () => ({ approved: false })
  const key = { protocolID: [0, 'prize draw'], keyID: '1', counterparty: someone }
  const mine = PublicKey.fromString((await call('getPublicKey', { ...key, forSelf: true })).publicKey)
  const theirs = PublicKey.fromString(
    (await app.proto.getPublicKey({ ...key, protocolID: [0, 'prize draw'] })).publicKey,
  )
  const identity = PublicKey.fromString((await app.proto.getPublicKey({ identityKey: true })).publicKey)
  expect(mine.add(PublicKey.fromString(someone)).eq(theirs.add(identity))).toBe(true)

  expect(asked).toEqual([])
  for (const counterparty of [someone, 'anyone'])
    await expect(call('getPublicKey', { ...key, counterparty })).rejects.toThrow('declined')
  expect(asked[0]?.reason).toBe(`${SITE} wants to see your identity key.`)
})

test('a connected site cannot find out that another wallet or the posting pocket belongs to the user', async () => {
  const { wallet, asked, user, call } = await walletForPage(network, 50_000)
  const stranger = network.main.pay(PrivateKey.fromRandom().toAddress(), 5_000)
  const pocket = network.main.pay((await wallet.voidPocket()).address, 5_000)
  const key = PrivateKey.fromRandom()
  await wallet.addWif(key.toWif(), 'Savings')
  const other = network.main.pay(key.toAddress(), 5_000)
  user.answer = () => ({ approved: true, rememberMinutes: 60 })
  await call('getPublicKey', { identityKey: true })
  asked.length = 0
  user.answer = () => ({ approved: false })

  const spending = { outputs: [{ lockingScript: toHex(p2pkhScript(key.toAddress())), satoshis: 1 }] }
  const told = async ({ txid, raw }: { txid: string; raw: Uint8Array }) => {
    const heard = []
    for (const unlock of [{}, { unlockingScriptLength: 108 }])
      heard.push(call('createAction', { ...spending, inputs: [{ outpoint: `${txid}.0`, ...unlock }] }))
    const insertion = { outputIndex: 0, protocol: 'basket insertion', insertionRemittance: { basket: 'mine' } }
    const tx = Transaction.fromBinary([...raw]).toAtomicBEEF(true)
    heard.push(call('internalizeAction', { tx, description: '', outputs: [insertion] }))
    const answers = await Promise.all(heard.map((one) => one.catch(({ message }) => message.replaceAll(txid, 'it'))))
    return [answers, asked.splice(0).map(({ reason }) => reason)]
  }
  const nobodys = await told(stranger)
  expect(await told(pocket)).toEqual(nobodys)
  expect((await told(other))[0]).toEqual(nobodys[0])
})

test('a yes to telling a site whether one coin is in the wallet does not cover other coins', async () => {
  const { asked, user, call } = await walletForPage(network, 50_000)
  const { wallet } = await walletForPage(network, 5_000, 4_000, 3_000)
  user.answer = async () => {
    const approved = asked.length === 1
    // Meanwhile, the page goes on asking.
    await pause(300)
    return { approved }
  }
  const tries = wallet.utxos.map(({ txid, vout }) =>
    call('createAction', {
      outputs: [{ lockingScript: '51', satoshis: 1 }],
      inputs: [{ outpoint: `${txid}.${vout}` }],
    }),
  )
  const told = await Promise.all(tries.map((one) => one.catch(({ message }) => message)))
  expect(told.filter((message) => message.includes('is not held by this wallet'))).toHaveLength(1)
})

test('a page cannot find out whether its visitor has just paid from the posting pocket', async () => {
  const { wallet, permissions, asked, call } = await walletForPage(network, 50_000)
  permissions.trustApp(SITE, 10_000)
  const { address, sourceId } = await wallet.voidPocket()
  const posting = [{ lockingScript: '006a026869', satoshis: 0 }]
  const told = async (txid: string) => {
    const inputs = [{ outpoint: `${txid}.0`, unlockingScriptLength: 108 }]
    const outputs = [{ lockingScript: toHex(p2pkhScript(address)), satoshis: 900 }]
    const answer = await call('createAction', { outputs, inputs }).catch(({ message }) => message)
    return String(answer).replace(/[0-9a-f]{12}/g, 'it')
  }
  const { txid } = network.main.pay(address, 5_000)
  await wallet.refresh(undefined, [sourceId])
  await wallet.sendToScripts(posting, { fromSourceIds: [sourceId] })

  const somebody = await walletForPage(network, 5_000)
  const [coin] = somebody.wallet.utxos
  await somebody.wallet.sendToScripts(posting)
  expect(await told(txid)).toBe(await told(coin?.txid ?? ''))
  expect(asked).toEqual([])
})
