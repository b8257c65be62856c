/*
 * Runs the advertising and lookup of message boxes with real keys, signatures and transactions;
 * the payment, the chain and the overlay's answers are replaced in memory. The helper `overlay`
 * gives a test its options and records what advertiseMailbox keeps and submits. The last two tests
 * send such an advertisement back through `request` as a host's answer, so that the signature
 * check runs on it. They change shared settings, which must be put back for later tests.
 */
import { LockingScript, PrivateKey, ProtoWallet, PushDrop, Transaction, type WalletInterface } from '@bsv/sdk'
import { afterEach, expect, test, vi } from 'vitest'
import { utf8 } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { MailboxAd } from '#common/types/wallet-file.ts'
import { type AdvertisingWallet, advertiseMailbox, sameHost } from './advertise.ts'
import { mailboxLookup, resolver } from './overlay.ts'

const HOST = 'https://box.example.com'
const keys = new ProtoWallet(new PrivateKey(7))
const coin = new Transaction(1, [], [{ satoshis: 100, lockingScript: LockingScript.fromHex('51') }])
/**
 * Both answers are about the coin, whatever txid is asked, so the ancestry of an advertisement
 * ends one step back.
 */
const chain = { rawTx: async () => coin.toHex(), bump: async () => bumpOf(coin) }

/** The merkle proof of a transaction that is the only one in block 1. */
const bumpOf = (tx: Transaction) => `01010100${'02'}${Buffer.from(tx.id()).reverse().toString('hex')}`

/** A wallet that pays with one coin, and answers as any BRC-100 wallet does. */
const wallet: AdvertisingWallet = {
  getPublicKey: (args) => keys.getPublicKey(args),
  createSignature: (args) => keys.createSignature(args),
  createAction: vi.fn(async ({ outputs = [] }) => {
    const tx = new Transaction()
    tx.addInput({ sourceTransaction: coin, sourceOutputIndex: 0, unlockingScript: LockingScript.fromHex('') })
    for (const { satoshis, lockingScript } of outputs)
      tx.addOutput({ satoshis, lockingScript: LockingScript.fromHex(lockingScript) })
    // makeAdvert reads this with Transaction.fromAtomicBEEF, which refuses plain BEEF.
    return { txid: tx.id('hex'), tx: tx.toAtomicBEEF(true) }
  }),
}

function overlay(listed: string[], answer = { status: 'success' } as { status: string; code?: string }) {
  const kept: MailboxAd[] = []
  const submit = vi.fn(async (_: Transaction) => answer)
  // The options hold no earlier advertisement: a record only reaches a later call if the test
  // passes it in as `kept`.
  const keep = (record: MailboxAd) => void kept.push(record)
  return { kept, submit, options: { wallet, chain, keep, submit, lookup: async () => listed } }
}

// Clears the recorded calls but leaves createAction able to pay, so that each test counts from
// zero.
afterEach(() => void vi.clearAllMocks())

test.each([
  [`${HOST}/`, true],
  ['HTTPS://BOX.example.com', true],
  ['https://box.example.com:8443', false],
  ['http://box.example.com', false],
  ['box', false],
])('%s names the same message box: %s', (text, same) => expect(sameHost(text, HOST)).toBe(same))

test('a message box that is already listed is not advertised again', async () => {
  const { options, submit } = overlay([`${HOST}/`])
  expect(await advertiseMailbox(HOST, options)).toEqual({ state: 'listed' })
  expect(submit).not.toHaveBeenCalled()
})

test('a new advertisement is kept before it is handed in, and a refused one is not paid for again', async () => {
  const { options, kept, submit } = overlay(['https://other.example.com'], { status: 'error' })
  // Looks at the moment of submission: if the record were kept only afterwards, a crash in between
  // would lose an advertisement already paid for.
  submit.mockImplementationOnce(async () => {
    expect(kept).toHaveLength(1)
    return { status: 'error' }
  })
  expect(await advertiseMailbox(HOST, options)).toEqual({ state: 'not-taken', reason: 'the overlay did not say' })
  const [ad] = kept
  expect(ad).toMatchObject({ host: HOST, txid: submit.mock.calls[0]?.[0].id('hex') })

  submit.mockResolvedValue({ status: 'success' })
  // The kept transaction goes out again, so the count of payments stays at 1. Below, another host
  // does not match it, and the count rises to 2.
  expect(await advertiseMailbox(HOST, { ...options, kept: ad ?? null })).toEqual({ state: 'handed-in' })
  expect(wallet.createAction).toHaveBeenCalledTimes(1)
  const elsewhere = await advertiseMailbox('https://new.example.com', { ...options, kept: ad ?? null })
  expect(elsewhere).toEqual({ state: 'made' })
  expect(wallet.createAction).toHaveBeenCalledTimes(2)
})

test('the advertisement of a message box has the form of the published push-drop token', async () => {
  const { options, submit } = overlay([])
  await advertiseMailbox(HOST, options)
  const { publicKey } = await keys.getPublicKey({ identityKey: true })
  const fields = [[...Buffer.from(publicKey, 'hex')], [...utf8(HOST)]]
  // The final `true` locks to the wallet's own derived key, as `forSelf` does in makeAdvert. The
  // scripts include signatures, so they only match if signing is deterministic.
  const published = await new PushDrop(keys as unknown as WalletInterface).lock(
    fields,
    [1, 'messagebox advertisement'],
    '1',
    'anyone',
    true,
  )
  expect(submit.mock.calls[0]?.[0].outputs[0]).toMatchObject({ satoshis: 1 })
  expect(submit.mock.calls[0]?.[0].outputs[0]?.lockingScript.toHex()).toBe(published.toHex())
})

test('no advertisement is kept if the wallet could not pay for it', async () => {
  const { options, kept } = overlay([])
  // NO_COINS finds "not enough" in this message, whatever its case. The second message does not
  // match, so that error is thrown on.
  vi.mocked(wallet.createAction).mockRejectedValueOnce(new Error('Not enough money in this wallet.'))
  expect(await advertiseMailbox(HOST, options)).toEqual({ state: 'no-coins' })
  vi.mocked(wallet.createAction).mockRejectedValueOnce(new Error('The wallet is locked.'))
  await expect(advertiseMailbox(HOST, options)).rejects.toThrow('The wallet is locked.')
  expect(kept).toEqual([])
})

test('a message box is looked up at the overlay hosts in the settings, and the lookup fails if none answers', async () => {
  const { options, submit } = overlay([])
  await advertiseMailbox(HOST, options)
  const advert = submit.mock.calls[0]?.[0]
  const { publicKey } = await keys.getPublicKey({ identityKey: true })
  const before = [...hosts.overlay]
  setHosts({ overlay: ['http://overlay.test'] })
  const silence = useRequest(async () => new Response('', { status: 503 }))
  await expect(mailboxLookup(publicKey, HOST)).rejects.toThrow('no overlay host answered the lookup')
  silence()
  setHosts({ overlay: ['http://other-overlay.test'] })
  const restore = useRequest(async (url) => {
    expect(url).toBe('http://other-overlay.test/lookup')
    return Response.json({ type: 'output-list', outputs: [{ beef: advert?.toBEEF(), outputIndex: 0 }] })
  })
  expect(await mailboxLookup(publicKey, HOST)).toEqual([HOST])
  // The host sends the same output for any question. For a key that did not sign it, boxIn gives
  // null, which leaves an empty list.
  expect(await mailboxLookup(`02${'00'.repeat(32)}`, HOST)).toEqual([])
  restore()
  setHosts({ overlay: before })
})

test('an overlay host cannot name a message box of its own for a payee, who would never hear of their money', async () => {
  const { options, kept } = overlay([])
  const payee = new PrivateKey(8).toPublicKey().toString()
  // The wallet claims the payee's identity key but still derives and signs with its own, so the
  // advertisement names the payee without their signature.
  const getPublicKey: AdvertisingWallet['getPublicKey'] = async (args) =>
    args.identityKey ? { publicKey: payee } : keys.getPublicKey(args)
  await advertiseMailbox(HOST, { ...options, wallet: { ...wallet, getPublicKey } })
  // Read from bare hex, the transaction lacks its source transaction; without `true`, toBEEF would
  // throw.
  const forged = { beef: Transaction.fromHex(kept[0]?.rawTx ?? '').toBEEF(true), outputIndex: 0 }
  const before = [...hosts.overlay]
  setHosts({ overlay: ['http://false-overlay.test'] })
  const restore = useRequest(async () => Response.json({ type: 'output-list', outputs: [forged] }))
  // Asks the resolver directly, because mailboxLookup checks signatures once more and would hide a
  // missing filter in BoxResolver.
  const found = await resolver().query({ service: 'ls_messagebox', query: { identityKey: payee } })
  restore()
  setHosts({ overlay: before })
  expect(found.outputs).toEqual([])
})
