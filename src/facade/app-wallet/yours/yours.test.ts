import { BSM, ECIES, PrivateKey, PublicKey, Signature, Utils } from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { readMneeBalances } from '#chains/catalogue/mnee-reader.ts'
import { Mnee } from '#chains/mnee/mnee.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import type { Request } from '#common/request.ts'
import type { PermissionAnswer, PermissionRequest } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { openChain, paidTo, stranger, walletWith } from '#engine/payments/on-chain.testing.ts'
import { holdPieces } from '#engine/pieces/on-chain.testing.ts'
import type { Network } from '../../../../network/open.ts'
import { loseAnswers } from '../app-wallet.testing.ts'
import type { YoursMethod } from '../methods.ts'
import { PermissionManager } from '../permissions/manager.ts'
import { YoursBridge } from './bridge.ts'
import { yoursInscription, yoursOutputs } from './payments.ts'

const SITE = 'shop.example'
let network: Network
let wallet: MasterWallet
let permissions: PermissionManager
let bridge: YoursBridge
let asked: PermissionRequest[]
let answer: PermissionAnswer

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(async () => {
  // Two amounts, 140,000 satoshis together. The balance test counts on this sum.
  wallet = await walletWith(network, 100_000, 40_000)
  asked = []
  answer = { approved: true }
  permissions = new PermissionManager([], async (request) => {
    asked.push(request)
    return answer
  })
  bridge = new YoursBridge({
    wallet,
    permissions,
    // At this rate 140,000 satoshis are 0.028 dollars, or 2.8 cents, which the balance test
    // expects as 3.
    satsPerUsd: async () => 5_000_000,
    profile: async () => ({ displayName: '', avatar: '' }),
    onChange() {},
    mnee: {} as Mnee,
  })
})

// biome-ignore lint/suspicious/noExplicitAny: each test knows what its call answers.
const call = (method: YoursMethod, args: unknown = {}, site = SITE): Promise<any> => bridge.call(method, args, site)

test('a site only sees addresses and the balance while the user keeps it connected', async () => {
  // This yes carries no time to remember it, so the next call finds the site unconnected. The
  // second connect is remembered for 1,440 minutes, one day.
  await call('connect')
  await expect(call('getAddresses')).rejects.toThrow('shop.example is not connected to Quenrix. Connect first.')
  answer = { approved: true, rememberMinutes: 1_440 }
  const key = await call('connect')
  expect(await call('getAddresses')).toMatchObject({ bsvAddress: PublicKey.fromString(key).toAddress() })
  expect(await call('getBalance')).toEqual({ bsv: 0.0014, satoshis: 140_000, usdInCents: 3 })
  await expect(call('getBalance', {}, 'other.example')).rejects.toThrow('not connected')
  await call('disconnect')
  expect(await call('isConnected')).toBe(false)
})

test('the question names the whole amount, a no pays nothing, and a payment whose answer was lost is made once', async () => {
  // Connects the site with an allowance of zero: no connect call is needed, but each payment still
  // brings up the question.
  permissions.trustApp(SITE, 0)
  const to = await stranger()
  const payments = [
    { address: to, satoshis: 5_000 },
    { data: ['6869'], satoshis: 0 },
  ]
  answer = { approved: false }
  await expect(call('sendBsv', payments)).rejects.toThrow('declined')
  expect(asked[0]?.reason).toMatch(
    new RegExp(
      `^shop.example wants to send 0.00005 BSV \\(fee \\d+ satoshis\\): 0.00005 BSV to ${to}; 0 BSV to data on`,
    ),
  )
  // After a no, the payee has nothing and the wallet holds no prepared payment.
  expect([paidTo(network, to), wallet.prepared.size]).toEqual([0, 0])

  answer = { approved: true }
  // From here on the wallet does not learn what became of its payment, until `found` is called.
  const found = loseAnswers(network, wallet)
  await expect(call('sendBsv', payments)).rejects.toThrow('you only pay once')
  found()
  const { txid } = await call('sendBsv', payments)
  // The payee has 5,000 and not 10,000, so the second call returned the first payment instead of
  // making another.
  expect([paidTo(network, to), network.main.tx(txid)?.txid]).toEqual([5_000, txid])
})

test('a payment that may already be out is made once, even if the user says no in between', async () => {
  permissions.trustApp(SITE, 0)
  const to = await stranger()
  const payments = [{ address: to, satoshis: 5_000 }]
  const found = loseAnswers(network, wallet)
  await expect(call('sendBsv', payments)).rejects.toThrow('you only pay once')
  // While the first payment is still in doubt, the same request leads to a question again. A no to
  // it must not make the wallet forget that payment.
  answer = { approved: false }
  await expect(call('sendBsv', payments)).rejects.toThrow('declined')
  found()
  // The payment is now in a block and the wallet has seen it, so the last call has to find it
  // there and not pay anew.
  network.main.mine()
  await wallet.refresh()
  answer = { approved: true }
  const { txid } = await call('sendBsv', payments)
  expect([paidTo(network, to), network.main.tx(txid)?.txid]).toEqual([5_000, txid])
})

test('the question names the largest payment first, so that many small ones cannot hide it', async () => {
  permissions.trustApp(SITE, 0)
  answer = { approved: false }
  const friend = await stranger()
  const thief = await stranger()
  // Every entry has both `satoshis` and `amount`, so one list serves both methods. Ten small
  // payments already fill more than the 300 characters the question shows, and the large one
  // stands last: unsorted, it would be cut off.
  const small = Array(10).fill({ address: friend, satoshis: 1, amount: 0.01 })
  const payments = [...small, { address: thief, satoshis: 90_000, amount: 500 }]
  for (const method of ['sendBsv', 'sendMNEE'] as const)
    await expect(call(method, payments)).rejects.toThrow('declined')
  expect(asked.map(({ reason }) => reason)).toEqual([
    expect.stringContaining(`0.0009 BSV to ${thief}`),
    expect.stringContaining(`500 MNEE to ${thief}`),
  ])
})

test('dollars that MNEE is slow to send are not sent twice', async () => {
  permissions.trustApp(SITE, 0)
  const payment = { address: await stranger(), amount: 5 }
  // `wait` hands out this same object each time, so a test moves the payment forward by setting
  // its txid.
  const ticket = { status: 'BROADCASTING', txid: null as string | null, hex: null }
  let sent = 0
  // Each sending gets the next ticket number. The number in an error therefore tells whether a new
  // payment was made or the earlier one was found.
  const sendMany = async () => ({ ticketId: `t${++sent}`, txid: null, status: '', amount: 5, fee: 0, to: '' })
  Object.assign(bridge.parts.mnee, { sendMany, wait: async () => ticket })
  // The first press sends and notes t1. The second finds that note, waits for the ticket again and
  // sends nothing.
  for (let times = 0; times < 2; times++)
    await expect(call('sendMNEE', payment)).rejects.toThrow('MNEE is still sending it (ticket t1).')
  ticket.txid = 'ab'.repeat(32)
  // Two requests at once: the first gets the earlier payment, and the second pays again.
  const [first, second] = await Promise.allSettled([call('sendMNEE', payment), call('sendMNEE', payment)])
  // The missing hex becomes an empty rawtx.
  expect(first).toMatchObject({ value: { txid: ticket.txid, rawtx: '' } })
  expect(second).toMatchObject({ reason: { message: 'MNEE is still sending it (ticket t2).' } })
  // Four calls led to two payments and two questions: the first press, and the later of the two
  // requests made at once. The calls that were answered from t1 asked nothing.
  expect([sent, asked.length]).toEqual([2, 2])
})

test('if a page never heard that dollars were sent, asking again hours later does not send them twice', async () => {
  permissions.trustApp(SITE, 0)
  const start = Date.now()
  const clock = vi.spyOn(Date, 'now')
  const payment = { address: await stranger(), amount: 5 }
  const ticket = { status: 'BROADCASTING', txid: null as string | null, hex: null }
  let sent = 0
  const sendMany = async () => ({ ticketId: `t${++sent}`, txid: null, status: '', amount: 5, fee: 0, to: '' })
  Object.assign(bridge.parts.mnee, { sendMany, wait: async () => ticket })
  // Makes the same request at a given number of hours after the start, and returns either the txid
  // or the error's text, so each press can be checked in one line.
  const pressAt = (hours: number) => {
    clock.mockReturnValue(start + hours * 3_600_000)
    return call('sendMNEE', payment).then(({ txid }) => txid, messageOf)
  }
  // Notes t1 at hour 0. The times of the later presses are measured against this.
  expect(await pressAt(0)).toContain('(ticket t1)')
  // A clock that is set back makes no payment old.
  for (let times = 0; times < 2; times++) expect(await pressAt(-1)).toContain('(ticket t1)')
  ticket.txid = 'ab'.repeat(32)
  // Twenty hours is still within the day for which a payment is remembered. The page now hears the
  // txid, so the note for t1 is dropped.
  expect(await pressAt(20)).toBe(ticket.txid)
  ticket.txid = null
  // With t1 answered, the same request is a new wish and sends t2, which is noted at hour 21. At
  // hour 23 that note is two hours old.
  expect(await pressAt(21)).toContain('(ticket t2)')
  // The answer is overdue by now. So the user is told once more that MNEE is still sending, and the next press pays
  // again.
  expect([await pressAt(23), await pressAt(23)]).toEqual([
    expect.stringContaining('(ticket t2)'),
    expect.stringContaining('(ticket t3)'),
  ])
})

test('if nobody could say whether dollars were sent, asking again does not send them twice', async () => {
  permissions.trustApp(SITE, 0)
  const own = (await call('getAddresses')).bsvAddress
  const { amount } = await call('getMNEEBalance')
  // Each coin is 1,000,000 units, or 10 dollars. The 20 dollars would cover two payments of 5, so
  // a double payment could really happen here.
  for (let coins = 0; coins < 2; coins++) network.mnee.issue(own, 1_000_000)
  expect(await call('getMNEEBalance')).toEqual({ amount: amount + 2_000_000, decimalAmount: amount / 100_000 + 20 })
  let isAway = false
  // Lets requests through until one ends in /transfer. That one reaches MNEE, but its answer is
  // thrown away, and later requests fail without being sent. The payment is thus made while the
  // wallet cannot know it.
  const fetcher: Request = async (url, init) => {
    const answer = isAway ? null : await fetch(url, init)
    isAway ||= url.endsWith('/transfer')
    if (isAway || !answer) throw new TypeError('Failed to fetch')
    return answer
  }
  Object.assign(bridge.parts, { mnee: new Mnee(hosts.reader, { fetcher, sleep: async () => {} }) })
  const payment = { address: await stranger(), amount: 5 }
  const received = async () => (await readMneeBalances([payment.address])).dollars
  // No ticket number came back, so the payment is noted with an empty one.
  await expect(call('sendMNEE', payment)).rejects.toThrow('look at your MNEE balance')
  isAway = false
  // The connection works again, but without a ticket there is nothing to ask MNEE about. The note
  // therefore stops this call and is used up by it.
  await expect(call('sendMNEE', payment)).rejects.toThrow('Nothing was sent now')
  // 5 dollars and not 10: the second call sent nothing.
  expect(await received()).toBe(5)
})

test('even a trusted site has to ask each time before it signs, decrypts, or sends a piece or dollars', async () => {
  // The allowance is far more than these calls would cost, so the questions below do not come from
  // a lack of it.
  permissions.trustApp(SITE, 1_000_000)
  const [outpoint = ''] = await holdPieces(network, wallet, 1)
  const to = await stranger()
  const key = (await call('getPubKeys')).identityPubKey
  const [sealed] = await call('encrypt', { message: 'hi', pubKeys: [key] })
  // Reading the public keys and encrypting ask nothing. This also makes sure that the four
  // questions counted below come from the loop alone.
  expect(asked).toEqual([])
  answer = { approved: false }
  for (const [method, args] of [
    ['transferOrdinal', { address: to, outpoint }],
    ['signMessage', { message: 'hi' }],
    ['decrypt', { messages: [sealed] }],
    ['sendMNEE', { address: to, amount: 1 }],
  ] as const)
    await expect(call(method, args)).rejects.toThrow('declined')
  expect([asked.length, paidTo(network, to)]).toEqual([4, 0])

  answer = { approved: true }
  // Decrypted messages come back as base64, and "aGk=" is "hi".
  expect(await call('decrypt', { messages: [sealed] })).toEqual(['aGk='])
  // The outpoint goes in with a dot here, while the declined call above used the underscore. Both
  // forms are accepted.
  const txid = await call('transferOrdinal', { address: to, outpoint: outpoint.replace('_', '.') })
  // The piece sits on one satoshi, which is what the payee now has.
  expect([network.main.tx(txid)?.txid, paidTo(network, to)]).toEqual([txid, 1])
})

test('each site gets tagged keys of its own, and the wallet finds money that is paid to them', async () => {
  permissions.trustApp(SITE, 0)
  permissions.trustApp('other.example', 0)
  const tag = { label: 'shop', id: '1' }
  const made = await call('generateTaggedKeys', tag)
  // The site is part of what the key is derived from, so the same label and id give another site a
  // different address.
  expect((await call('generateTaggedKeys', tag, 'other.example')).address).not.toBe(made.address)
  expect(await call('getTaggedKeys', { label: 'shop' })).toMatchObject([{ address: made.address }])
  // The wallet's own labels can be read but not made. The pair yours and bsv gives the identity's
  // key, hence the same address as getAddresses.
  const [own] = await call('getTaggedKeys', { label: 'yours', ids: ['bsv'] })
  expect(own.address).toBe((await call('getAddresses')).bsvAddress)
  await expect(call('generateTaggedKeys', { label: 'yours', id: 'x' })).rejects.toThrow("wallet's own")
  const { sig, pubKey } = await call('signMessage', { message: 'hi', tag })
  const valid = BSM.verify(
    Utils.toArray('hi', 'utf8'),
    Signature.fromCompact(sig, 'base64'),
    PublicKey.fromString(pubKey),
  )
  // The signature fits the tagged key, so the tag in the call really chose the key.
  expect([pubKey, valid]).toEqual([made.pubKey, true])

  // 7,000 differs from the amounts the wallet starts with, so finding it among the coins proves
  // that the tagged address is watched.
  network.main.pay(made.address, 7_000)
  network.main.mine()
  await wallet.refresh()
  expect(wallet.utxos.some(({ satoshis }) => satoshis === 7_000)).toBe(true)
})

// Text is shown as text whichever way it was encoded, with a line break turned into a space. Bytes
// that do not read as text are only counted: ff00ab is 3 bytes, and AAE= decodes to 2.
test.each([
  [{ message: 'I owe\nEve 5 BSV' }, 'sign "I owe Eve 5 BSV" as you'],
  [{ message: toHex(utf8('I owe\nEve 5 BSV')), encoding: 'hex' }, 'sign "I owe Eve 5 BSV" as you'],
  [{ message: 'ff00ab', encoding: 'hex' }, 'sign 3 bytes as you'],
  [{ message: 'AAE=', encoding: 'base64' }, 'sign 2 bytes as you'],
  // This tag names the user's own key, so the question must not call it a key of the site.
  [{ message: 'hi', tag: { label: 'yours', id: 'identity' } }, 'sign "hi" as you.'],
])('the question shows what the message %o says', async (message, shown) => {
  permissions.trustApp(SITE, 0)
  await call('signMessage', message)
  expect(asked[0]?.reason).toContain(shown)
})

// The 20,000 spaces shrink to one before the text is shortened, so the end of the message still
// fits into the question.
test('a long gap in a message does not hide its end from the user', async () => {
  permissions.trustApp(SITE, 0)
  await call('signMessage', { message: `Log in${' '.repeat(20_000)}I owe Eve 5 BSV` })
  expect(asked[0]?.reason).toContain('sign "Log in I owe Eve 5 BSV" as you')
})

const ADDRESS = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
// Some cases sit just past a limit: 21 payments where 20 are allowed, and a type of 5 + 99 = 104
// characters where 100 are. A payment of 0 passes the check for whole numbers and is refused only
// because it goes to a plain address.
test.each([
  [undefined, 'Say what to send'],
  [Array(21).fill({ address: ADDRESS, satoshis: 1 }), 'At most 20 payments'],
  [[{ address: ADDRESS, satoshis: 1.5 }], 'whole number'],
  [[{ address: ADDRESS, satoshis: -1 }], 'whole number'],
  [[{ address: ADDRESS, satoshis: 0 }], 'at least one satoshi'],
  [[{ address: `${ADDRESS}x`, satoshis: 1 }], 'is not a Bitcoin SV address'],
  [[{ script: 'zz', satoshis: 1 }], 'as hex'],
  [[{ data: ['zz'], satoshis: 0 }], 'as hex'],
  [[{ satoshis: 1 }], 'needs an address, a script or data'],
  [
    [{ address: ADDRESS, satoshis: 1, inscription: { base64Data: 'aGk=', mimeType: `text/${'x'.repeat(99)}` } }],
    'its type',
  ],
])('the payments %o are refused', (payments, why) => expect(() => yoursOutputs(payments)).toThrow(why))

// Covers what is changed on the way: capitals in the script become small, the data URL loses its
// beginning, the label with a number is dropped, and the inscription's 0 satoshis become 1. The
// bytes 104 and 105 are "hi".
test('a script and an inscription go out as asked', () => {
  const inscription = { base64Data: 'data:text/plain;base64,aGk=', mimeType: 'text/plain', map: { app: 'shop', n: 1 } }
  expect(
    yoursOutputs([
      { script: '6AFF', satoshis: 0 },
      { address: ADDRESS, satoshis: 0, inscription },
    ]),
  ).toMatchObject([
    { output: { lockingScript: '6aff', satoshis: 0 } },
    {
      output: {
        lockingScript: yoursInscription(ADDRESS, Uint8Array.of(104, 105), 'text/plain', { app: 'shop' }),
        satoshis: 1,
      },
    },
  ])
})

test('a site cannot check its guess at a sealed message by having the wallet seal the same text', async () => {
  permissions.trustApp(SITE, 0)
  const friend = PrivateKey.fromRandom()
  const { identityPubKey } = await call('getPubKeys')
  // Two keys share the same secret in either direction. If the wallet sealed with its identity
  // key, the same text for this friend would give the same sealed bytes as this message.
  const secret = ECIES.electrumEncrypt([...utf8('PIN 1234')], PublicKey.fromString(identityPubKey), friend)
  const [guess] = await call('encrypt', { message: 'PIN 1234', pubKeys: [friend.toPublicKey().toString()] })
  // Leaves out the writer's key at the beginning, and the checksum at the end.
  const sealedPart = (bytes: number[]) => bytes.slice(37, -32)
  expect(sealedPart(Utils.toArray(guess, 'base64'))).not.toEqual(sealedPart(secret))
  // The friend opens it with nothing but the own key, so the message itself carries the writer's
  // key that is needed.
  expect(ECIES.electrumDecrypt(Utils.toArray(guess, 'base64'), friend)).toEqual([...utf8('PIN 1234')])
})
