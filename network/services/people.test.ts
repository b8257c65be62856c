// Mail, payments to people and paymail between real clients, message boxes and an outside domain.
import '../../test/page-in-node.ts'
import { Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { signRecord } from '#chain/scripts/signed-record.ts'
import { mailBoxes } from '#chains/mail/message-box.ts'
import { PAYMENT_PROTOCOL } from '#chains/mail/payment-token.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { VykMail } from '#chains/mail/vyk-mail.ts'
import { Paymail } from '#chains/paymail/paymail.ts'
import { signerOfWallet } from '#chains/wallet-signer.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { jsonPost } from '#reader/answer.ts'
import { listen } from '../http.ts'
import { type Network, openNetwork } from '../open.ts'
import { friendKey } from './friends.ts'
import { AuthDesk } from './message-boxes/auth-desk.ts'
import { type TestWallet, testWallet } from './test-wallet.ts'

/**
 * The network is opened once and serves all the tests, while Ann and Bob are replaced before each
 * one.
 */
let network: Network
let ann: TestWallet
let bob: TestWallet
/**
 * Counts on through the whole file and is not set back between tests. Each person thus gets a key
 * of their own, and what an earlier test left in a message box does not turn up for the next Bob.
 */
let people = 0

// The network has to be open before `setHosts`, since the addresses that the clients use come from
// it.
beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

/** Somebody new whom the reader knows by the number. */
function person(number: number): TestWallet {
  const made = testWallet(network, friendKey(`somebody ${people++}`))
  // Both entries hang on the wallet's address: one gives the identity key, the other the numbers.
  // Together they let `#8` lead to the key that a letter or payment is meant for.
  network.reader.keys.set(made.address, made.identityKey)
  network.numbers.set(made.address, [number])
  return made
}

beforeEach(() => {
  // The people of earlier tests go, so that #7 and #8 each have one holder, the new Ann and the
  // new Bob.
  network.numbers.clear()
  // Forget who held which number in the last test.
  localStorage.clear()
  ann = person(7)
  bob = person(8)
})
// The faults belong to the shared network. One left behind by a test that stopped halfway would
// make the tests after it fail too.
afterEach(() => {
  for (const name of ['mail', 'mail-2', 'mail-3', 'reader', 'arc', 'friends']) network.fault(name, null)
})

/** Does the work while the clock runs a hundred times as fast, since only the waits between tries take long. */
async function hurried<T>(work: () => Promise<T>): Promise<T> {
  // Taken before the clock is replaced, because the loop below needs a pause that really passes.
  const realPause = setTimeout
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let isDone = false
  const answer = work().finally(() => {
    isDone = true
  })
  // The work may fail while the loop still runs and nobody waits for `answer` yet. Without this
  // handler that would count as an unhandled rejection. The caller still gets the failure, as
  // `answer` itself is returned.
  answer.catch(() => {})
  // Each round moves the false clock by 100 ms and then really waits about 1 ms, in which answers
  // from the servers can arrive. A wait of 5 seconds between two tries therefore takes about 50
  // rounds.
  while (!isDone) {
    await vi.advanceTimersByTimeAsync(100)
    await new Promise((resolve) => realPause(resolve, 1))
  }
  vi.useRealTimers()
  return answer
}

/**
 * This and `payOf` make a new client at each call, as if the page had been loaded again. What a
 * later call still knows must have come from the wallet, the browser's storage or the network, not
 * from the object.
 */
const mailOf = ({ wallet }: TestWallet) => new VykMail(wallet, hosts.reader)
const payOf = ({ wallet }: TestWallet) => new PeerPay(wallet, hosts.reader)
/**
 * The type of the token does not show the transaction's bytes, hence the cast. The id is worked
 * out from the bytes themselves, not taken from anything the message says.
 */
const txidIn = ({ token }: WaitingPayment) =>
  Transaction.fromAtomicBEEF((token as unknown as { transaction: number[] }).transaction).id('hex')
/**
 * #7 is Ann's number, so the same letter sent by Bob claims a sender that he is not.
 */
const letter = { from: '#7', subject: 'Hello', text: 'How are you?' }

test('a mail reaches everybody who can be found, on this network and elsewhere', async () => {
  // Carol is not made by `person`, so she has no number and is reached through her address at the
  // outside domain.
  const carol = testWallet(network, friendKey('carol'))
  // Four entries, three outcomes: the spaces around Carol's address are cut off, the unknown name
  // is reported as failed, and the empty entry appears in neither list.
  const { sent, failed } = await mailOf(ann).send({ ...letter, to: ['#8', ' carol@friends.example ', '$stranger', ''] })
  expect(sent).toEqual(['#8', 'carol@friends.example'])
  expect(failed).toEqual([{ to: '$stranger', error: 'Nobody is stranger.', isNobody: true }])

  const [received, ...others] = await mailOf(bob).list()
  expect(received).toMatchObject({ verified: true, senderKey: ann.identityKey, mail: { ...letter, p: 'vykmail' } })
  expect(others).toEqual([])
  await mailOf(bob).ack([received?.id ?? ''])
  expect(await mailOf(bob).list()).toEqual([])

  // Carol's copy lies in a box at another host setting than Bob's, so it is looked for there with
  // her own wallet.
  const elsewhere = await mailBoxes(carol.wallet)(hosts.peerPay[0] ?? '')
  expect(await elsewhere.listMessages({ messageBox: 'vykmail', host: hosts.peerPay[0] ?? '' })).toHaveLength(1)
})

test('a letter that reached nobody gets a new date when it is sent again the next day', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  // Only the date is replaced. The timers stay real, or the requests would hang on a clock that
  // nobody moves.
  vi.useFakeTimers({ toFake: ['Date'] })
  const write = () => mailOf(ann).send({ ...letter, to: ['#8'] })
  network.fault('mail', { drop: true })
  const { mail } = await write()
  network.fault('mail', null)
  // The clock counts milliseconds and the letter's `t` seconds, so 86,400,000 here becomes 86,400
  // below. The date stands still otherwise, which is why the two can be compared exactly.
  vi.advanceTimersByTime(86_400_000)
  expect((await write()).mail.t).toBe(mail.t + 86_400)
  vi.useRealTimers()
})

test('mail that may be forged is listed with the reason for the doubt', async () => {
  const { mail } = await mailOf(ann).send({ ...letter, to: ['#8'] })
  const box = await mailBoxes(bob.wallet)(hosts.mail)
  // Bob posts all three to himself. The first has a text that Ann did not sign, the second is
  // signed by Ann but sent with Bob's key, and the third has no proper subject and is left out of
  // the list.
  const forged = [{ ...mail, text: 'Send money.' }, mail, { p: 'vykmail', subject: {} }]
  for (const record of forged)
    await box.sendMessage({ recipient: bob.identityKey, messageBox: 'vykmail', body: JSON.stringify(record) })
  await mailOf(bob).send({ ...letter, to: ['#8'] })
  // Here the signature and the sending key agree, and the doubt is about the number: #7 above
  // belongs to Ann, and nobody holds #99.
  await mailOf(bob).send({ ...letter, from: '#99', to: ['#8'] })
  const asked: string[] = []
  // The third argument replaces the function that fetches, so the lookups of senders can be
  // counted while they still go through.
  const counting = new VykMail(bob.wallet, hosts.reader, (url, init) => {
    asked.push(url)
    return request(url, init)
  })
  const doubts = (await counting.list()).map(({ why }) => why)
  // Several letters name #7 and one names #99, which makes two lookups.
  expect(asked).toHaveLength(2) // Each sender once.
  // Six messages lie in the box and five are listed. The undefined one is Ann's real letter, and
  // sorting puts undefined last.
  expect(doubts.sort()).toEqual([
    '#7 is someone else',
    '#99 could not be looked up',
    'it was sent by a different key than signed it',
    'its signature does not match',
    undefined,
  ])
})

test('letters in the names of thousands of people are looked up bit by bit, and none is lost', async () => {
  const box = await mailBoxes(ann.wallet)(hosts.mail)
  const signer = signerOfWallet(ann.wallet)
  for (let i = 0; i < 120; i++) {
    // Each letter claims another number, from #0 to #119, so no lookup can serve two of them. They
    // are signed here directly, which lets Ann's wallet put any number in `from`.
    const body = JSON.stringify(await signRecord(signer, { p: 'vykmail', ...letter, from: `#${i}`, to: ['#8'], t: 1 }))
    await box.sendMessage({ recipient: bob.identityKey, messageBox: 'vykmail', body })
  }
  const asked: string[] = []
  const counting = new VykMail(bob.wallet, hosts.reader, (url, init) => {
    asked.push(url)
    return request(url, init)
  })
  const listed = await counting.list()
  expect(asked.length).toBeLessThanOrEqual(100)
  expect(listed).toHaveLength(120)
  // One listing makes at most 100 lookups. The other 20 of the 120 letters are still shown, but
  // marked as unsure instead of being held back.
  expect(listed.filter(({ isUnsure }) => isUnsure)).toHaveLength(20)
})

// The first three are turned down by how they are written. The fourth names a domain that has not
// announced where its mail goes, and the last a domain that answers but does not know the person.
test.each([
  ['', 'Write who it is for: a name, a number, or name@domain.'],
  ['ann@localhost', 'localhost points somewhere mail cannot go.'],
  ['ann@192.168.0.1', '192.168.0.1 points somewhere mail cannot go.'],
  ['ann@nowhere.vyk', 'nowhere.vyk has not said where its mail goes yet.'],
  ['nobody@friends.example', 'Nobody is nobody@friends.example.'],
])('nobody is found as "%s"', async (who, why) => {
  await expect(mailOf(ann).resolve(who)).rejects.toThrow(why)
})

test('a payment is found in a box that somebody else has filled without end', async () => {
  // Paid before the box is filled, so this message stands at the start of the list and the filler
  // comes after it.
  await payOf(ann).send('#8', 5_000)
  const { mail } = hosts
  // Seven characters a million times over, about 7 MB in each filler. They are escaped quotes
  // around `},{`, so they look like the border between two messages but lie within one string. A
  // reader that cuts the list at such a border without minding the quotes would cut in the wrong
  // place.
  const text = '\\"},{\\"'.repeat(1_000_000)
  const filler = utf8(`,{"messageId":"filler","sender":"${ann.identityKey}","body":"${text}"}`)
  // A server in front of the real box: it passes each request on to the same path and changes only
  // the list of messages.
  const full = await listen(async (request) => {
    const { pathname } = new URL(request.url)
    const answer = await fetch(new URL(pathname, mail), request)
    if (!pathname.endsWith('/listMessages')) return new Response(await answer.arrayBuffer(), answer)
    // The closing `]}` is cut off, which leaves the list open for more messages.
    const start = utf8((await answer.text()).replace(/\]\}$/, ''))
    let sent = 0
    const endless = new ReadableStream({
      start: (stream) => stream.enqueue(start),
      // After five fillers `pull` returns a promise that never settles, so the answer neither goes
      // on nor ends. The client has to stop by itself and use what it has read so far.
      pull: (stream) => (sent++ < 5 ? stream.enqueue(filler) : new Promise(() => {})),
    })
    return new Response(endless, answer)
  })
  // Only the server and port change. The path is kept, as the real address may have one.
  setHosts({ mail: `http://127.0.0.1:${full.port}${new URL(mail).pathname}` })
  expect((await payOf(bob).waiting()).map(({ token }) => token.amount)).toEqual([5_000])
  setHosts({ mail })
  await full.close()
})

test('a message too long to read is removed whatever its id is, so that it hides no payment for good', async () => {
  await payOf(ann).send('#8', 5_000)
  const { mail } = hosts
  // The quotes in the id must be escaped in JSON. A client that copied the id out of the raw text
  // without decoding it would ask for the wrong message to be removed.
  const id = 'a "quoted" id'
  let isThere = true
  const full = await listen(async (request) => {
    const { pathname } = new URL(request.url)
    // A body can be read only once, so a copy is read here and the request itself is passed on.
    const asked = await request.clone().text()
    const answer = await fetch(new URL(pathname, mail), request)
    // The long message exists only in this server. It counts as removed once a request names its
    // exact id, and from then on the real list comes through.
    if (asked.includes(JSON.stringify(id))) isThere = false
    if (!isThere || !pathname.endsWith('/listMessages')) return new Response(await answer.arrayBuffer(), answer)
    // The text breaks off after 20 million characters without closing the string, so the answer
    // never becomes valid JSON. The id stands before the body and can still be read.
    return new Response(`{"messages":[{"messageId":${JSON.stringify(id)},"body":"${'x'.repeat(20_000_000)}`, answer)
  })
  setHosts({ mail: `http://127.0.0.1:${full.port}${new URL(mail).pathname}` })
  const amounts = () => hurried(() => payOf(bob).waiting()).then((waiting) => waiting.map(({ token }) => token.amount))
  expect(await amounts()).toEqual([])
  // The removal may end after the first listing has already answered, so the list is asked for
  // until the payment shows.
  await expect.poll(amounts).toEqual([5_000])
  setHosts({ mail })
  await full.close()
})

test('a message box that asks for money gets none', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  const { mail } = hosts
  // The desk does the handshake and signs the answers. Without it the client would turn the box
  // away before it ever saw the demand for money.
  const desk = new AuthDesk()
  const headers = {
    'x-bsv-payment-version': '1.0',
    'x-bsv-payment-satoshis-required': '4000000',
    'x-bsv-payment-derivation-prefix': 'YW5u',
  }
  const greedy = await listen((request) =>
    request.url.endsWith('/auth')
      ? desk.greet(request)
      : desk.answer(request, () => ({ status: 402, json: {}, headers })),
  )
  setHosts({ mail: `http://127.0.0.1:${greedy.port}` })
  // Bob's payment is made before the box is told of it, so the message must say that it is paid. A
  // plain failure would invite a second payment.
  await expect(payOf(ann).send('#8', 5_000)).rejects.toThrow('It is paid, but they could not be told yet.')
  await expect(hurried(() => payOf(ann).waiting())).rejects.toThrow('The message box asks for money.')
  // The 5,000 for Bob are all that left the wallet, and none of the 4,000,000 the box asked for.
  expect(ann.paid).toEqual([5_000])
  setHosts({ mail })
  await greedy.close()
})

test('a message box that answers without end is not read to the end', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  const { mail } = hosts
  const desk = new AuthDesk()
  let megabytes = 0
  // The stream calls this when it has room for more, so the counter shows roughly how much was
  // taken from it. It would end at 40 MB.
  const pull = (stream: ReadableStreamDefaultController) =>
    megabytes++ < 40 ? stream.enqueue(new Uint8Array(1_000_000)) : stream.close()
  const full = await listen(async (request) => {
    if (request.url.endsWith('/auth')) return desk.greet(request)
    // Only the headers of the signed answer are used, and the endless body takes the place of its
    // JSON.
    const { headers } = await desk.answer(request, () => ({ status: 200, json: {} }))
    return new Response(new ReadableStream({ pull }), { headers })
  })
  setHosts({ mail: `http://127.0.0.1:${full.port}` })
  await expect(payOf(ann).send('#8', 5_000)).rejects.toThrow('It is paid, but they could not be told yet.')
  // The limit lies well above what the client reads, because the buffers between server and client
  // take in some megabytes too.
  expect(megabytes).toBeLessThan(30)
  setHosts({ mail })
  await full.close()
})

test('a payment to a person waits until they take it', async () => {
  // Amounts are rounded down to whole satoshis before they are checked: 0.9 becomes 0 and is
  // refused, and 5000.7 becomes 5000.
  await expect(payOf(ann).send('#8', 0.9)).rejects.toThrow('Choose an amount above zero.')
  expect(await payOf(ann).send('#8', 5000.7)).toMatchObject({ to: { identityKey: bob.identityKey }, amount: 5000 })
  const [payment, ...others] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  expect([payment.sender, payment.token.amount, others]).toEqual([ann.identityKey, 5000, []])
  await payOf(bob).accept(payment)
  expect(bob.taken).toEqual([5000])
  expect(await payOf(bob).waiting()).toEqual([])
})

test('a payment that was taken on one device cannot be sent back from another that still shows it', async () => {
  await payOf(ann).send('#8', 5000)
  const [payment] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  await payOf(bob).accept(payment)
  // This is a new client that still holds the old `payment`, like a second device with an old
  // list. Sending the money back now would pay Ann out of Bob's own funds.
  await expect(payOf(bob).decline(payment)).rejects.toThrow('nothing was sent back')
  expect(bob.paid).toEqual([])
})

test('after a lost answer nothing is paid twice, and the payee is still told of the payment', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  // One answer to `sendMessage` is lost. The client cannot tell whether the message arrived and
  // tries again, yet Bob must see one payment and Ann must have paid once.
  network.fault('mail', { loseAnswer: true, only: 'sendMessage', times: 1 })
  await payOf(ann).send('#8', 3000)
  expect(ann.paid).toEqual([3000])
  expect(await payOf(bob).waiting()).toHaveLength(1)

  network.fault('mail', { drop: true, only: 'sendMessage' })
  // The money has left the wallet and only the message failed. The error has its own code, so that
  // the app can tell it from a payment that was not made.
  await expect(payOf(ann).send('#8', 4000)).rejects.toMatchObject({
    code: 'payee-untold',
    message: expect.stringContaining('do not pay again'),
  })
  network.fault('mail', null)
  expect(await payOf(bob).waiting()).toHaveLength(1)
  // A new client delivers what `send` kept, so the kept message outlives the object that made it.
  // The second call shows that a delivered message is not sent again.
  await payOf(ann).deliverKept()
  await payOf(ann).deliverKept()
  expect((await payOf(bob).waiting()).map(({ token }) => token.amount)).toEqual([3000, 4000])
  expect(ann.paid).toEqual([3000, 4000])
})

test('a payment that went out without an answer still reaches its payee', async () => {
  const { createAction } = ann.wallet
  // The real action is carried out first, and only then is the failure thrown, with the id of the
  // transaction. Ann's wallet is made anew for the next test, so nothing has to be put back.
  ann.wallet.createAction = async (order) => {
    const { txid } = await createAction(order)
    throw new Failure('outcome-unknown', 'No answer.', txid ? { txid } : {})
  }
  await expect(payOf(ann).send('#8', 6000)).rejects.toThrow('before you pay again')
  // The payment is announced although `send` never got the transaction back from the wallet.
  // Calling this twice must not announce or pay it twice.
  await payOf(ann).deliverKept()
  await payOf(ann).deliverKept()
  const [payment, ...others] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  await payOf(bob).accept(payment)
  expect([ann.paid, bob.taken, others]).toEqual([[6000], [6000], []])
})

test('a declined payment is sent back less the fees, but not if it claims a false amount', async () => {
  await payOf(ann).send('#8', 10_000)
  const [payment] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  // The token claims 90,000,000 while its transaction still pays 10,000. `accept` compares the two
  // and refuses.
  const lie = { ...payment, token: { ...payment.token, amount: 90_000_000 } }
  await expect(payOf(bob).accept(lie)).rejects.toThrow('is not what it says it is')
  await payOf(bob).decline(payment)
  // Declining first takes the money in and then pays it back: 10,000 come in and 9,000 go out, the
  // rest being kept for fees.
  expect([bob.taken, bob.paid]).toEqual([[10_000], [9000]])

  await payOf(ann).send('#8', 10_000)
  const [second] = await payOf(bob).waiting()
  if (!second) throw new Error('Nothing waits.')
  // Unlike `accept`, `decline` does not fail on a false amount. It sends nothing, so `paid` still
  // holds only the 9,000 from before, and the message leaves the list.
  await payOf(bob).decline({ ...second, token: { ...second.token, amount: 90_000_000 } })
  expect(bob.paid).toEqual([9000])
  expect(await payOf(bob).waiting()).toEqual([])
})

test('money that is sent back is shown as returned, and nobody can pass off other money as returned', async () => {
  const carol = person(9)
  await payOf(ann).send('#8', 10_000)
  const [payment] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  await payOf(bob).decline(payment)
  const [back] = await payOf(ann).waiting()
  expect(back).toMatchObject({ isReturned: true, token: { amount: 9000 } })

  // What a returned payment points back to: the transaction that was declined and the secrets its
  // key was made from.
  const returned = { txid: txidIn(payment), customInstructions: payment.token.customInstructions }
  // Bob can pay himself just as Ann would have paid him, but not in her name.
  const secrets = { derivationPrefix: 'YW5u', derivationSuffix: 'Ym9i' }
  // The key id is the prefix and the suffix with a space between them. With `forSelf` Bob gets his
  // own public key for dealings with Ann, the same one that Ann would work out to pay him.
  const { publicKey } = await bob.wallet.getPublicKey({
    protocolID: PAYMENT_PROTOCOL,
    keyID: 'YW5u Ym9i',
    counterparty: ann.identityKey,
    forSelf: true,
  })
  const { txid } = network.main.pay([{ script: p2pkhOfHash(hash160(fromHex(publicKey))), satoshis: 10_000 }])
  // Each claim is wrong in one way: more than the 10,000 that were sent, a payment that Ann's
  // wallet did not make, a sender who was not the payee, and an id that is a path instead of a
  // hash. The amounts differ so that each payment can be found again.
  for (const [from, amount, named] of [
    [bob, 10_001, returned], // More than was sent.
    [bob, 8000, { txid, customInstructions: secrets }],
    [carol, 7000, returned], // She was not paid.
    [bob, 6000, { ...returned, txid: '../../vault' }],
  ] as const) {
    await payOf(from).send('#7', amount)
    const sent = (await payOf(ann).waiting()).find(({ token }) => token.amount === amount)
    // Only the forged message stays: of two about the same payment, one is shown.
    await (await mailBoxes(ann.wallet)(hosts.mail)).acknowledgeMessage({ messageIds: [sent?.messageId ?? ''] })
    const box = await mailBoxes(from.wallet)(hosts.mail)
    // The payment in the token is real, and only the claim that it was returned is false. It must
    // therefore still be listed, but as ordinary money.
    const body = JSON.stringify({ ...sent?.token, returned: named })
    await box.sendMessage({ recipient: ann.identityKey, messageBox: 'payment_inbox', body })
  }
  const waiting = await payOf(ann).waiting()
  // The 9,000 that really came back and the four with false claims.
  expect(waiting).toHaveLength(5)
  expect(waiting.filter(({ isReturned }) => isReturned).map(({ token }) => token.amount)).toEqual([9000])

  // The sender chooses the id of a message, and may use it again for a larger payment.
  const pay = payOf(ann)
  // The same client lists first, so that it has already judged the message whose id is used again
  // below.
  expect(await pay.waiting()).toHaveLength(5)
  await mailBoxes(ann.wallet)(hosts.mail).acknowledgeMessage({ messageIds: [back?.messageId ?? ''] })
  await payOf(bob).send('#7', 90_000)
  const more = (await payOf(ann).waiting()).find(({ token }) => token.amount === 90_000)
  const body = JSON.stringify({ ...more?.token, returned })
  await mailBoxes(ann.wallet)(hosts.mail).acknowledgeMessage({ messageIds: [more?.messageId ?? ''] })
  // The old id now carries 90,000 and claims to return a payment of 10,000. The client must not go
  // by what it found out about that id before.
  const again = { recipient: ann.identityKey, messageBox: 'payment_inbox', messageId: back?.messageId ?? '', body }
  await mailBoxes(bob.wallet)(hosts.mail).sendMessage(again)
  const listed = await pay.waiting()
  expect(listed.find(({ token }) => token.amount === 90_000)?.isReturned).toBeUndefined()
  // Still five: the 9,000 are gone from the box and the 90,000 have taken their place.
  expect(listed).toHaveLength(5)
})

test.each(['accept', 'decline'] as const)(
  '%s: a payment that was dealt with is not shown again, even if its box did not answer',
  async (how) => {
    vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
    await payOf(ann).send('#8', 10_000)
    const [payment] = await payOf(bob).waiting()
    if (!payment) throw new Error('Nothing waits.')
    // Only the removal from the box fails. Taking the payment or sending it back works.
    network.fault('mail', { drop: true, only: 'acknowledgeMessage' })
    await payOf(bob)[how](payment)
    // The message is still in the box, so a new client can leave it out only because the browser's
    // storage remembers that it was dealt with.
    expect(await payOf(bob).waiting()).toEqual([])
    network.fault('mail', null)
    await payOf(bob).waiting()
    // Once the box answers, a listing removes the message there, and then the note about it can
    // go. This may happen after `waiting` has answered, hence the polling.
    await expect.poll(() => localStorage.getItem('quenrix.pay.here.v1')).toBe('[]')
    expect(await payOf(bob).waiting()).toEqual([])
  },
)

test('a message about money that nobody sent is not shown as a payment', async () => {
  await payOf(ann).send('#8', 10_000)
  const [payment] = await payOf(bob).waiting()
  const box = await mailBoxes(ann.wallet)(hosts.mail)
  const secrets = { derivationPrefix: 'a', derivationSuffix: 'b' }
  // The first repeats a real payment with a larger amount, the second has no transaction at all,
  // and the third has a suffix of 9,000 characters and a single byte as its transaction.
  for (const body of [
    { ...payment?.token, amount: 90_000_000 },
    { customInstructions: secrets, transaction: [], amount: 90_000_000 },
    { customInstructions: { ...secrets, derivationSuffix: 'b'.repeat(9_000) }, transaction: [1], amount: 90_000_000 },
  ])
    await box.sendMessage({
      recipient: bob.identityKey,
      messageBox: 'payment_inbox',
      body: JSON.stringify(body),
    })
  expect((await payOf(bob).waiting()).map(({ token }) => token.amount)).toEqual([10_000])
})

test('a payment whose bytes are lists is not read: thousands of lists within each other would stop the page', async () => {
  await payOf(ann).send('#8', 5_000)
  const [payment] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  await payOf(bob).accept(payment)
  const { transaction, ...token } = payment.token
  // Each byte becomes a list of its own, so `[1, 2]` turns into `[[1], [2]]`. The transaction is
  // still a list of the right length, but what it holds are no longer numbers.
  const body = JSON.stringify({ ...token, transaction: (transaction as number[]).map((byte) => [byte]) })
  await mailBoxes(ann.wallet)(hosts.mail).sendMessage({ recipient: bob.identityKey, messageBox: 'payment_inbox', body })
  expect(await payOf(bob).waiting()).toEqual([])
})

test('a payment that is announced again and again is listed once', async () => {
  await payOf(ann).send('#8', 10_000)
  const [payment] = await payOf(bob).waiting()
  const box = await mailBoxes(ann.wallet)(hosts.mail)
  const body = JSON.stringify(payment?.token)
  for (const messageId of ['again', 'and again'])
    await box.sendMessage({ recipient: bob.identityKey, messageBox: 'payment_inbox', body, messageId })
  const bobs = payOf(bob)
  // Three messages with different ids carry one payment, and the first of them is the one that is
  // shown.
  expect(await bobs.waiting()).toEqual([payment])
  if (payment) await bobs.accept(payment)
  const lie = JSON.stringify({ ...payment?.token, amount: 90_000_000 })
  // The payment is already taken, so a new message about it stays hidden even with another amount.
  await box.sendMessage({ recipient: bob.identityKey, messageBox: 'payment_inbox', body: lie, messageId: 'again' })
  expect(await bobs.waiting()).toEqual([])
})

test.each([
  ['is not on the chain', (txid: string) => network.main.drop(txid)],
  [
    'only the explorers list',
    () => {
      // The reader refuses only what has `relay` in its path and still answers other questions, so
      // the transaction can be looked up but not passed on.
      for (const name of ['arc', 'reader'])
        network.fault(name, {
          refuse: { status: 465, text: '{"title":"Fee too low"}' },
          only: name === 'arc' ? '' : 'relay',
        })
    },
  ],
])('a payment that %s is not sent back', async (_, lose) => {
  await payOf(ann).send('#8', 10_000)
  const [payment] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  // Happens after the listing, so Bob holds a payment that looked good when it was shown.
  lose(txidIn(payment))
  await expect(payOf(bob).decline(payment)).rejects.toThrow('nothing was sent back')
  expect(bob.paid).toEqual([])
})

test('a payment can be declined later if it could not be checked the first time', async () => {
  await payOf(ann).send('#8', 10_000)
  const [payment] = await payOf(bob).waiting()
  if (!payment) throw new Error('Nothing waits.')
  // Only requests that name this transaction are refused. Status 429 means too many requests, so
  // it says nothing about whether the payment is real.
  for (const name of ['reader', 'explorer']) network.fault(name, { refuse: { status: 429 }, only: txidIn(payment) })
  await expect(payOf(bob).decline(payment)).rejects.toThrow('nothing was sent back')
  // A check that could not be made leaves everything as it was: nothing is paid, and the payment
  // stays in the list for another try.
  expect([bob.paid, (await payOf(bob).waiting()).length]).toEqual([[], 1])
  for (const name of ['reader', 'explorer']) network.fault(name, null)
  await payOf(bob).decline(payment)
  expect([bob.paid, await payOf(bob).waiting()]).toEqual([[9000], []])
})

test('when the usual host is down, payments at the others are found', async () => {
  const elsewhere = await mailBoxes(ann.wallet)(hosts.peerPay[1] ?? '')
  const payments = payOf(ann)
  await payments.send('#8', 2000)
  const [payment] = await payOf(bob).waiting()
  const body = JSON.stringify(payment?.token)
  // The same payment is announced at a second host as well, so it can be found without the usual
  // one.
  await elsewhere.sendMessage({ recipient: bob.identityKey, messageBox: 'payment_inbox', body }, hosts.peerPay[1])
  network.fault('mail', { refuse: { status: 500 } })
  const [found, ...others] = await hurried(() => payOf(bob).waiting())
  expect([found?.host, others]).toEqual([hosts.peerPay[1], []])
  // With this host down too, the listing fails. An empty list would tell Bob that nobody has paid
  // him.
  network.fault('mail-3', { refuse: { status: 500 } })
  await expect(hurried(() => payOf(bob).waiting())).rejects.toThrow(/asked directly: .*500/)
})

test('an outside paymail refuses less than it asked for', async () => {
  const post = async (path: string, body: object) => {
    const answer = await request(`https://friends.example/dave@friends.example/${path}`, jsonPost(body))
    return (await answer.json()) as { reference: string; outputs: { script: string }[]; message?: string }
  }
  // The reference ties the transaction that is handed in later to the 100 satoshis that were asked
  // for here.
  const { reference, outputs } = await post('destination', { satoshis: 100 })
  const { raw } = network.main.pay([{ script: fromHex(outputs[0]?.script ?? ''), satoshis: 99 }])
  expect((await post('raw', { hex: toHex(raw), reference })).message).toBe('It pays 99 of 100 satoshis here.')
})

test('an outside paymail is paid, and the sender learns whether it was told', async () => {
  const paymail = new Paymail(ann.wallet, hosts.reader)
  // The leading `$` is dropped and the capitals are made small, as the address in the answer
  // shows.
  expect(await paymail.send('$Dave@Friends.example', 1501, { from: '7@home.example' })).toEqual({
    txid: expect.stringMatching(/^[0-9a-f]{64}$/),
    to: 'dave@friends.example',
    satoshis: 1501,
    told: true,
  })
  expect(ann.paid).toEqual([1501])
  // The domain fails only when it is handed the transaction, after the payment is made. The result
  // is therefore `told: false` with a reason, not an error.
  network.fault('friends', { refuse: { status: 500, text: '{"message":"The cellar is full."}' }, only: 'raw' })
  expect(await paymail.send('dave@friends.example', 10)).toMatchObject({ told: false, why: 'The cellar is full.' })
  network.fault('friends', { drop: true, only: 'raw' })
  const lost = { told: false, why: 'dave@friends.example did not answer' }
  expect(await paymail.send('dave@friends.example', 30)).toMatchObject(lost)
  await expect(paymail.send('nobody@friends.example', 10)).rejects.toThrow('No such paymail.')
  await expect(paymail.send('7@home.example', 10)).rejects.toThrow('7@home.example is not a paymail address.')
  // The two refused addresses are missing here, because they failed before anything was paid. The
  // two payments that could not be told are included.
  expect(ann.paid).toEqual([1501, 10, 30])
  network.fault('friends', null)
  expect(await paymail.send('eve@hosted.example', 20)).toMatchObject({ to: 'eve@hosted.example', told: true })
})

test("payments to the user's own paymail are taken in once, and only if they are real", async () => {
  const paymail = new Paymail(ann.wallet, hosts.reader)
  expect(await paymail.mine(ann.address)).toEqual(['7@home.example'])
  const good = network.paymails.pay(ann.identityKey, 700, 'dave@friends.example', 'for the cake')
  // The key serves here only as 32 bytes that make a well-formed id. It is not the id of the
  // transaction that comes with the payment.
  Object.assign(network.paymails.pay(ann.identityKey, 800, 'eve@friends.example'), { txid: toHex(friendKey('eve')) })
  const { taken, failed } = await paymail.take()
  expect(taken).toEqual([good])
  expect(failed.map(({ why }) => why)).toEqual(['the payment is not the transaction it names'])
  expect(ann.taken).toEqual([700])
  // Neither the good payment nor the wrong one is taken at a second try.
  expect((await paymail.take()).taken).toEqual([])

  // The app tells the amount that really came, whatever the reader says.
  Object.assign(network.paymails.pay(ann.identityKey, 600, 'eve@friends.example'), { satoshis: 600_000_000 })
  expect((await paymail.take()).taken).toMatchObject([{ satoshis: 600 }])
})
