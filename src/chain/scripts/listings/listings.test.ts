/*
 * Runs the sale locks through the BSV library's script interpreter to show who can spend them,
 * then checks the wallet's listing calls and the reading of the market's answer. The lock tests go
 * through `spend`, which puts locks into a parent transaction, unlocks them in a second one and
 * reports for each whether it was accepted. The wallet tests share a wallet that pays nothing and
 * records payments and moves in two arrays, so a test empties an array before it looks at what was
 * recorded. The market test replaces the request function with one that answers from fixed rows.
 */
import { LockingScript, type ScriptTemplateUnlock, Spend, Transaction, UnlockingScript } from '@bsv/sdk'
import { describe, expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { MoveRequest, ScriptOutput } from '#common/types/payments.ts'
import { addressOf } from '../../keys/address.ts'
import { publicKeyOf } from '../../keys/curve.ts'
import type { ScriptPaymentOptions } from '../../wallet.ts'
import { inscriptionBefore } from '../inscriptions/write.ts'
import { p2pkhScript } from '../p2pkh.ts'
import { isListingScript } from '../records/read.ts'
import {
  listOrdinalFor,
  listOrdinalsFor,
  type OrdinalSaleNote,
  relistOrdinalFor,
  unlistOrdinalFor,
  unlistOrdinalsFor,
} from './listing-ordinals.ts'
import { lockAddressFor, lockKeyOf } from './lock-key.ts'
import { ordinalListingsOf } from './market.ts'
import { ordLockCancelHash, ordLockPayout, ordLockScript } from './ordlock-v1.ts'
import { OLOCK_SUFFIX } from './ordlock-v1-body.ts'
import { decodeV2, lockV2Hex } from './ordlock-v2.ts'
import { ordLockCancel, ordLockPurchase, ordLockV2Cancel, ordLockV2Purchase } from './unlock.ts'

/**
 * A private key is one small number repeated 32 times, so keys, addresses and locks are the same
 * in every run.
 */
const keyOf = (n: number) => new Uint8Array(32).fill(n)
const addressOfKey = (key: Uint8Array) => addressOf(publicKeyOf(key))
const cancelKey = keyOf(1)
const sellerKey = keyOf(2)
const buyerKey = keyOf(3)
const [cancel, seller, buyer] = [cancelKey, sellerKey, buyerKey].map(addressOfKey) as [string, string, string]
const PRICE = 70_000
const payTo = (address: string) => toHex(p2pkhScript(address))

interface Output {
  script: string
  satoshis: number
}
const to = (address: string, satoshis: number): Output => ({ script: payTo(address), satoshis })

/**
 * Spends the locks in one transaction. Returns whether the BSV library's interpreter accepts each of them, and the real
 * and estimated sizes of the unlocking scripts.
 */
async function spend(locks: readonly string[], unlock: (lock: string) => ScriptTemplateUnlock, outputs: Output[]) {
  // The parent is never signed or validated; it exists to hold the locks as outputs of 1 satoshi.
  // Lock i becomes output i here and input i below, which matters for v2, where the index of the
  // input decides which output must pay.
  const parent = new Transaction()
  for (const lock of locks) parent.addOutput({ satoshis: 1, lockingScript: LockingScript.fromHex(lock) })
  const tx = new Transaction()
  for (const [i, lock] of locks.entries())
    tx.addInput({
      sourceTransaction: parent,
      sourceOutputIndex: i,
      unlockingScriptTemplate: unlock(lock),
      sequence: 0xffffffff,
    })
  // The order of the outputs is part of what is tested, because both contracts look for the
  // payment at a certain index.
  for (const { script, satoshis } of outputs) tx.addOutput({ satoshis, lockingScript: LockingScript.fromHex(script) })
  // Signing has to wait until all inputs and outputs are in place, since the unlocking scripts
  // commit to them. An error thrown by a template leaves `spend` as a rejection; it does not count
  // as a refused lock.
  await tx.sign()
  const taken = locks.map((lock, i) => {
    const input = tx.inputs[i]
    // The interpreter throws when a script fails. That becomes false, so that one refused lock
    // does not hide the results of the others.
    try {
      return new Spend({
        sourceTXID: parent.id('hex'),
        sourceOutputIndex: i,
        sourceSatoshis: 1,
        lockingScript: LockingScript.fromHex(lock),
        transactionVersion: tx.version,
        otherInputs: tx.inputs.filter((other) => other !== input),
        inputIndex: i,
        unlockingScript: input?.unlockingScript ?? new UnlockingScript([]),
        outputs: tx.outputs,
        inputSequence: 0xffffffff,
        lockTime: tx.lockTime,
      }).validate()
    } catch {
      return false
    }
  })
  // Fees are worked out from the estimate before a script exists, so the tests compare it with the
  // size of the real script.
  const sizes = await Promise.all(
    tx.inputs.map(async (input, i) => ({
      real: input.unlockingScript?.toUint8Array().length ?? 0,
      estimated: (await input.unlockingScriptTemplate?.estimateLength(tx, i)) ?? 0,
    })),
  )
  return { taken, sizes }
}

describe('OrdLock v1', () => {
  const lock = toHex(ordLockScript(cancel, seller, PRICE))
  const buy = (script: string) => ordLockPurchase(1, script)

  test('has the published body', () => {
    // The body is a constant, so its length and hash are enough to notice a change to any of its
    // bytes.
    const body = fromHex(OLOCK_SUFFIX)
    expect([body.length, toHex(sha256(body))]).toEqual([
      702,
      'a208540ae84c8c389126731c9e69958a778e0bde2c2b4cbb4c1e3fe11973a1ad',
    ])
  })

  // In v1 the first output belongs to the buyer and the second must pay the seller exactly;
  // outputs after that are free. The last case has the right payment, but as the third output, and
  // is refused.
  test.each([
    ['the price paid', [to(buyer, 1), to(seller, PRICE)], true],
    ['the price paid, and change', [to(buyer, 1), to(seller, PRICE), to(buyer, 999), to(buyer, 5)], true],
    ['one satoshi too little', [to(buyer, 1), to(seller, PRICE - 1)], false],
    ['the price paid to somebody else', [to(buyer, 1), to(buyer, PRICE)], false],
    ['the price paid in another place', [to(buyer, 1), to(buyer, 5), to(seller, PRICE)], false],
  ])('can be bought with %s: $2', async (_, outputs, accepted) => {
    const { taken, sizes } = await spend([lock], buy, outputs)
    expect(taken).toEqual([accepted])
    // A purchase takes no key and so holds no signature of varying length; the estimate must match
    // to the byte.
    expect(sizes[0]?.estimated).toBe(sizes[0]?.real)
  })

  test.each([
    ['the cancel key', cancelKey, true],
    ["the seller's other key", sellerKey, false],
    ["a stranger's key", buyerKey, false],
  ])('can be taken back with %s: $2', async (_, key, accepted) => {
    const { taken, sizes } = await spend([lock], (script) => ordLockCancel(key, 1, script), [to(seller, 1)])
    expect(taken).toEqual([accepted])
    // A DER signature can be a byte or so shorter or longer from one transaction to the next,
    // hence the margin of two bytes.
    expect(Math.abs((sizes[0]?.estimated ?? 0) - (sizes[0]?.real ?? 0))).toBeLessThanOrEqual(2)
  })

  test('is read back, also in capital letters or behind an inscription', () => {
    const listed = toHex(inscriptionBefore(fromHex(lock), 'text/plain', utf8('gold')))
    for (const script of [lock, lock.toUpperCase(), listed]) {
      // The hex of an address lock begins with 76a914, which is 6 digits, so the 40 digits from 6
      // to 46 are the hash of the key.
      expect(ordLockCancelHash(script)).toBe(payTo(cancel).slice(6, 46))
      expect(ordLockPayout(script)).toEqual({ satoshis: PRICE, lockingScript: payTo(seller) })
      expect(isListingScript(script)).toBe(true)
    }
    // The cancel hash is reported only with the contract body present, whereas the payout can be
    // read without it. Other locks and text that is not hex give null instead of an error.
    const withoutBody = lock.replace(OLOCK_SUFFIX, '')
    expect([ordLockCancelHash(withoutBody), ordLockPayout(withoutBody)?.satoshis]).toEqual([null, PRICE])
    expect([ordLockCancelHash(payTo(seller)), ordLockPayout('zz')]).toEqual([null, null])
  })

  // 2 ** 53 is the first whole number beyond the safe integers, where neighbouring amounts can no
  // longer be told apart.
  test.each([0, -1, 1.5, 2 ** 53, Number.NaN])('a price of %d is refused', (price) => {
    const message = 'A price must be a whole number of satoshis above zero.'
    expect(() => ordLockScript(cancel, seller, price)).toThrow(message)
    expect(() => lockV2Hex(cancel, payTo(seller), price)).toThrow(message)
  })
})

describe('OrdLock v2', () => {
  const lock = lockV2Hex(cancel, payTo(seller), PRICE)
  // The same lock behind an envelope shows that reading and cancelling do not depend on the lock
  // starting at byte 0.
  const behindInscription = toHex(inscriptionBefore(fromHex(lock), 'application/bsv-20', utf8('{}')))
  const buy = (script: string) => ordLockV2Purchase(1, script)

  test('has its parameters where they belong', () => {
    const bytes = fromHex(lock)
    // Byte 436 is the push of the payment: 0x22 is 34 bytes, made of 8 for the amount, 1 for the
    // script length and 25 for an address lock. The script ends with OP_EQUALVERIFY, OP_CHECKSIG
    // and OP_ENDIF.
    expect([bytes.length, bytes[436], toHex(bytes.subarray(-3))]).toEqual([526, 0x22, '88ac68'])
    // Positions are in bytes and a byte has two hex digits, hence the factor 2. The slice is the
    // push opcode 14 and the 20 bytes of the hash.
    expect(lock.slice(2 * 502, 2 * 523)).toBe(`14${payTo(cancel).slice(6, 46)}`)
    // `sellerPkh` is the hash of the key that cancels, not of the address that is paid; that one
    // is inside `payoutScript`.
    const read = { sellerPkh: payTo(cancel).slice(6, 46), price: PRICE, payoutScript: payTo(seller) }
    expect(decodeV2(lock)).toEqual({ ...read, offset: 0, end: 526 })
    const offset = (behindInscription.length - lock.length) / 2
    expect(decodeV2(behindInscription)).toEqual({ ...read, offset, end: offset + 526 })
  })

  // Digit 872 is byte 436, the push of the payment, and 942 is where it ends: 436 + 1 + 34 = 471
  // bytes. Digit 1004 is byte 502, the push of the hash. The second and third cases adapt the push
  // length to the changed data, so the script still splits into items and must be refused for its
  // form.
  test.each([
    ['OP_1 in place of the payment', `${lock.slice(0, 872)}51${lock.slice(942)}`],
    ['a byte behind the payment', `${lock.slice(0, 872)}23${lock.slice(874, 942)}00${lock.slice(942)}`],
    ['a hash of 19 bytes', `${lock.slice(0, 1004)}13${lock.slice(1008)}`],
    ['its end cut off', lock.slice(0, -2)],
    ['a changed opcode', lock.replace('88ac68', '88ad68')],
  ])('is not recognised with %s', (_, script) => expect(decodeV2(script)).toBeNull())

  // The contract calculates with a hash of the transaction. Try many transactions, so that short and high numbers
  // occur.
  test('is bought by paying the price, whatever else the transaction holds', async () => {
    // Each amount of change gives another transaction and so another hash.
    for (let change = 1; change <= 60; change++) {
      const { taken, sizes } = await spend([lock], buy, [to(seller, PRICE), to(buyer, 1), to(buyer, change)])
      // The amount stands in the comparison so that a failure shows which transaction was refused.
      expect([change, ...taken]).toEqual([change, true])
      expect(sizes).toEqual([{ real: 682, estimated: 682 }])
    }
  })

  // Input 0 demands its payment at output 0. The last case pays the right sum to the right
  // address, but at output 1.
  test.each([
    ['one satoshi short', [to(seller, PRICE - 1), to(buyer, 1)]],
    ['paid to another', [to(buyer, PRICE), to(buyer, 1)]],
    ['paid at another index', [to(buyer, 1), to(seller, PRICE)]],
  ])('is not sold if it is %s', async (_, outputs) =>
    expect((await spend([lock], buy, outputs)).taken).toEqual([false]),
  )

  test('two are bought together, each paid at its own index, one of them behind an inscription', async () => {
    // The second lock has its own price and payee: 5 satoshis to the buyer's address. As input 1
    // it needs exactly that at output 1.
    const other = toHex(inscriptionBefore(fromHex(lockV2Hex(cancel, payTo(buyer), 5)), 'text/plain', utf8('x')))
    const outputs = [to(seller, PRICE), to(buyer, 5), to(buyer, 1), to(buyer, 1)]
    expect((await spend([lock, other], buy, outputs)).taken).toEqual([true, true])
    // Both payments are still there, but each at the other's index, so neither lock opens.
    const swapped = [to(buyer, 5), to(seller, PRICE), to(buyer, 1), to(buyer, 1)]
    expect((await spend([lock, other], buy, swapped)).taken).toEqual([false, false])
  })

  test.each([
    ['the cancel key', cancelKey, true],
    ["the seller's other key", sellerKey, false],
    ["a stranger's key", buyerKey, false],
  ])('can be taken back with %s: $2', async (_, key, accepted) => {
    for (const script of [lock, behindInscription]) {
      const back = await spend([script], (of) => ordLockV2Cancel(key, 1, of), [to(seller, 1)])
      expect(back.taken).toEqual([accepted])
      // A cancellation is signed, so its size varies a little, unlike that of a purchase.
      expect(Math.abs((back.sizes[0]?.estimated ?? 0) - (back.sizes[0]?.real ?? 0))).toBeLessThanOrEqual(2)
    }
  })

  test('a lock that is not a v2 listing is not bought as one', async () => {
    // The error comes while the unlocking script is prepared, before the interpreter runs, so it
    // arrives as a rejection and not as false.
    await expect(spend([payTo(seller)], buy, [to(buyer, 1)])).rejects.toThrow('OrdLock v2: not a v2 listing.')
  })
})

describe('listing the wallet’s pieces', () => {
  // Both arrays are shared by the tests below. They are emptied through `length`, because the
  // wallet keeps writing to these same arrays.
  const paid: { outputs: readonly ScriptOutput[]; options: ScriptPaymentOptions | undefined }[] = []
  const moved: MoveRequest[] = []
  // Functions that listing must not call reject, so an unexpected call fails the test. The
  // transaction it serves for any txid has no outputs, so the token check finds nothing to refuse.
  const wallet = {
    identityRootKey: () => sellerKey,
    receiveAddress: () => Promise.reject(new Error('not asked for')),
    prepareToScripts: () => Promise.reject(new Error('not asked for')),
    commitPrepared: () => Promise.reject(new Error('not asked for')),
    discardPrepared: () => false,
    sendToScripts: async (outputs: readonly ScriptOutput[], options?: ScriptPaymentOptions) => {
      paid.push({ outputs, options })
      return { txid: 'ab', rawTx: '', fee: 1, broadcast: true, reference: '' }
    },
    woc: { rawTx: async () => new Transaction().toHex() },
    moveMany: async (requests: readonly MoveRequest[]) => {
      moved.push(...requests)
      // The new outpoints are numbered by the position of the request: the second piece of a batch
      // goes to cd_1.
      const moves = requests.map(({ outpoint }, i) => ({ from: outpoint, to: `cd_${i}` }))
      return { txids: ['cd'], moved: moves.length, moves, leftBehind: [], fee: 1, raws: {} }
    },
  }
  const addresses = lockAddressFor(wallet)
  // Spreading the addresses gives the note the same `cancel` and `seller` that the listing code
  // derives from this wallet; it refuses a note in which either differs.
  const note: OrdinalSaleNote = { p: 'morvik-list', coin: 'aa_0', price: 10, ...addresses, t: 1, pub: '02', sig: '30' }

  test('the lock key opens what is listed, and the price goes to the identity', async () => {
    expect(addresses.seller).toBe(seller)
    paid.length = 0
    // 10.7 is rounded down to 10, which is the price in the note, so the two match.
    await expect(listOrdinalFor(wallet, { outpoint: 'aa_0', priceSats: 10.7, note })).resolves.toEqual({
      txid: 'ab',
      lock: 'ab_0',
    })
    await relistOrdinalFor(wallet, { lock: 'ab_0', priceSats: 10, note })
    // A new listing spends an ordinary piece and needs no special key. A new price spends the old
    // lock, so that input has to bring the cancel key.
    expect(paid.map(({ options }) => options?.inputs)).toEqual([
      [{ outpoint: 'aa_0' }],
      [{ outpoint: 'ab_0', cancelKey: lockKeyOf(wallet) }],
    ])
    const [lock, record] = paid[0]?.outputs ?? []
    expect(decodeV2(lock?.lockingScript ?? '')).toMatchObject({ price: 10, payoutScript: payTo(seller) })
    expect([lock?.satoshis, record?.satoshis]).toEqual([1, 0])
    // The lock that was just paid for goes through the interpreter, which shows that the derived
    // key fits the hash written into it.
    const back = await spend([lock?.lockingScript ?? ''], (of) => ordLockV2Cancel(lockKeyOf(wallet), 1, of), [
      to(seller, 1),
    ])
    expect(back.taken).toEqual([true])
  })

  // 0.9 becomes 0 when rounded down and fails as a price; 11 is a valid price but differs from the
  // 10 in the note.
  test.each([
    ['a price below one', 0.9, note, 'Set a price above zero.'],
    ['another price', 11, note, 'The listing note does not match this listing.'],
    ['another seller', 10, { ...note, seller: buyer }, 'The listing note does not match this listing.'],
    ['no signature', 10, { ...note, sig: '' }, 'The listing note does not match this listing.'],
  ])('%s is refused before anything is paid', async (_, priceSats, given, message) => {
    paid.length = 0
    await expect(listOrdinalFor(wallet, { outpoint: 'aa_0', priceSats, note: given })).rejects.toThrow(message)
    await expect(relistOrdinalFor(wallet, { lock: 'aa_0', priceSats, note: given })).rejects.toThrow(message)
    // The note is checked before any output is paid, so a refusal leaves no payment behind.
    expect(paid).toEqual([])
  })

  test('a piece that is taken off sale comes back to the identity', async () => {
    paid.length = 0
    // A note that lists a piece cannot withdraw one, even with the right addresses.
    await expect(unlistOrdinalFor(wallet, { lock: 'ab_0', note })).rejects.toThrow('does not withdraw a listing')
    await expect(unlistOrdinalFor(wallet, { lock: 'ab_0', note: { ...note, p: 'morvik-unlist' } })).resolves.toEqual({
      txid: 'ab',
      outpoint: 'ab_0',
    })
    expect(paid[0]?.outputs[0]).toEqual({ lockingScript: payTo(seller), satoshis: 1 })
  })

  test('if one of many pieces has no valid price, none of them is listed', async () => {
    // One outpoint is written with a dot and one with an underscore; the results below all use the
    // underscore. The price 6.5 is rounded down to 6.
    const pieces = [
      { outpoint: 'aa.0', priceSats: 5 },
      { outpoint: 'bb_1', priceSats: 6.5 },
    ]
    moved.length = 0
    // All prices are checked before the wallet is asked to move anything, so the two valid pieces
    // stay where they are too.
    await expect(listOrdinalsFor(wallet, [...pieces, { outpoint: 'cc_0', priceSats: 0 }])).rejects.toThrow(
      'Set a price above zero for every piece.',
    )
    expect(moved).toEqual([])
    const { listed } = await listOrdinalsFor(wallet, pieces)
    expect(listed).toEqual([
      { coin: 'aa_0', lock: 'cd_0', price: 5 },
      { coin: 'bb_1', lock: 'cd_1', price: 6 },
    ])
    expect(moved.map(({ lockingScript }) => decodeV2(lockingScript)?.price)).toEqual([5, 6])
    // Both outpoints read cd_0 because this wallet starts numbering again with each call: the
    // first is the lock given, the second the place it moved to.
    expect((await unlistOrdinalsFor(wallet, ['cd_0'])).back).toEqual([{ lock: 'cd_0', outpoint: 'cd_0' }])
    expect(moved.at(-1)).toEqual({ outpoint: 'cd_0', lockingScript: payTo(seller), cancel: true })
  })
})

test('the listings of a collection are read from the market', async () => {
  const id = 'ab'.repeat(32)
  // `more` is spread last, so a row can replace a default such as `satoshis`.
  const row = (data: object, more = {}) => ({ outpoint: `${id}_5`, satoshis: 1, owner: seller, data, ...more })
  const origin = {
    outpoint: `${id}_9`,
    data: {
      insc: { file: { type: 'image/png' } },
      map: { name: 'Number 7', subTypeData: { collectionId: `${id}_0`, mintNumber: '7' } },
    },
  }
  // The first two rows are kept. The others drop out: a price of 0, no listing, already spent, 2
  // satoshis, and a piece of another collection. The second row has no origin to name its
  // collection, yet it stays, with empty details.
  const rows = [
    row({ list: { price: 500 } }, { origin }),
    row({ list: { price: 600 } }),
    row({ list: { price: 0 } }),
    row({}),
    row({ list: { price: 1 } }, { spend: 'cd' }),
    row({ list: { price: 1 } }, { satoshis: 2 }),
    row({ list: { price: 1 } }, { origin: { data: { map: { subTypeData: { collectionId: `${id}_1` } } } } }),
  ]
  const asked: URL[] = []
  let status = 200
  const restore = useRequest(async (url) => {
    // `status` is read anew for each request, so changing it later turns the same answer into a
    // failure.
    asked.push(new URL(url))
    return Response.json(rows, { status })
  })
  // The id is given with a dot, the limit is too high and the offset negative. The request must
  // carry the id with an underscore, a limit of 100 and an offset of 0.
  const listings = await ordinalListingsOf(`${id}.0`, { limit: 500, offset: -5 })
  expect(listings).toEqual([
    {
      outpoint: `${id}_5`,
      price: 500,
      name: 'Number 7',
      number: 7,
      origin: `${id}_9`,
      contentType: 'image/png',
      seller,
      picture: `${hosts.content[0]}/content/${id}_9`,
    },
    expect.objectContaining({ price: 600, name: 'Untitled', number: null, origin: '', picture: '' }),
  ])
  const query = asked[0]?.searchParams
  expect([query?.get('limit'), query?.get('offset')]).toEqual(['100', '0'])
  // The filter travels as JSON in base64, so it is decoded before it is compared.
  expect(JSON.parse(atob(query?.get('q') ?? ''))).toEqual({ map: { subTypeData: { collectionId: `${id}_0` } } })

  status = 503
  await expect(ordinalListingsOf(`${id}_0`)).rejects.toThrow('The 1Sat market said 503.')
  // The market would still answer 503 here; the different message shows that the id is refused
  // first.
  await expect(ordinalListingsOf('numbers')).rejects.toThrow('That is not a collection id.')
  // Puts the earlier request function back, because the replacement is not tied to this test.
  restore()
})
