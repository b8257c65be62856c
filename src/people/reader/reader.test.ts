/*
 * Runs the reader modules (sessions, rooms, posts, tips, flags, admin) against a local network
 * from `openNetwork` and a fake wallet facade. One network serves the whole run, so records,
 * profiles and messages from one test are still there in the next. What starts afresh before a
 * test is the app's side: its sessions are forgotten and Ann becomes the active identity. Tests
 * then switch people with `be`, act through the app's own functions, and check the answers, the
 * chain and the calls that the facade recorded. Where the reader has to misbehave, a test replaces
 * `fetch` or writes to `localStorage` directly.
 */
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { recordScript } from '#chain/scripts/records/write.ts'
import { heardNetworkTime } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { usePhone } from '#phone/phone.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { person, walletOf } from '../../../test/person.ts'
import {
  blockPerson,
  dmRoom,
  listDirectRooms,
  lockText,
  readRoom,
  searchPeople,
  sendToRoom,
  unlockText,
} from '../chat/rooms.ts'
import { tipPerson, tipPost } from '../paying/tips.ts'
import { postAdminRecord } from './admin.ts'
import { postGameRecord } from './assertions.ts'
import { claimFlag, matchSecretFlag } from './flags.ts'
import { agreeToOwnFee, postNetworkRecord } from './posting.ts'
import { forgetReaderSessions, openReaderSession, sessionAnswer } from './session.ts'
import { postSponsored } from './sponsor.ts'

const ann = person('ann')
const bob = person('bob')

let network: Network
let facade: FakeFacade
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  network.main.pay(ann.address)
  // Later tests rest on these numbers: Ann's #1 makes the house pay for her records, and Bob has
  // two numbers so that a search by either one can be tried.
  network.numbers.set(ann.address, [1]).set(bob.address, [42, 7])
})
afterAll(() => network.close())

/** Makes this person's identity the active one. */
function be(who: typeof ann): void {
  // A new facade starts with an empty call record, so `facade.argsOf` counts only the calls since
  // the last `be`.
  facade = fakeFacade({ wallet: walletOf(network, who) })
  // `session.ts` keeps the identity address for up to 1.5 seconds. This event clears it; otherwise
  // the next request could still use the previous person's session.
  announce('quenrix:signer')
}
beforeEach(() => {
  forgetReaderSessions()
  be(ann)
})

/**
 * The wallet is looked up at the moment of the call, so the signer is whoever `be` activated last.
 * `t` is in whole seconds and comes last, so it replaces a `t` in the given fields.
 */
const sign = <Fields extends { p: string }>(record: Fields) =>
  window.quenrix.wallet.signRecord({ ...record, t: Math.floor(Date.now() / 1000) })

test('each identity has one session, and gets a new one when the reader has forgotten it', async () => {
  const { token, addr } = await openReaderSession()
  expect(addr).toBe(ann.address)
  await sessionAnswer('/api/chat/rooms?x=1')
  // The one signature is from opening the session. The request after it found the session by Ann's
  // address and carried only the token.
  expect(facade.argsOf('wallet.signRecord')).toHaveLength(1)
  be(bob)
  expect((await openReaderSession()).addr).toBe(bob.address)
  be(ann)
  expect((await openReaderSession()).token).toBe(token)

  // Only the reader forgets here; the app still holds the old token. The next request is refused,
  // which makes `sessionReply` drop the session, sign a new one and ask again, so the caller sees
  // just the good answer.
  network.reader.sessions.clear()
  const { ok, body } = await sessionAnswer('/api/chat/dm/42')
  expect([ok, body.other]).toEqual([true, bob.address])
  expect((await openReaderSession()).token).not.toBe(token)
})

test('only the last eight sessions are kept', async () => {
  // Nine is one more than `MAX_READER_SESSIONS`. Storing the session of guest 8 pushes out the
  // oldest one, that of guest 0.
  const people = Array.from({ length: 9 }, (_, i) => person(`guest ${i}`))
  const tokens: string[] = []
  for (const guest of people) {
    be(guest)
    tokens.push((await openReaderSession()).token)
  }
  for (const [i, kept] of [
    [8, true],
    [0, false],
  ] as const) {
    // Both indexes exist in `people`; `?? ann` only satisfies the type of an indexed read. A kept
    // session returns its old token, while a dropped one is opened again and gets a different
    // token.
    be(people[i] ?? ann)
    expect((await openReaderSession()).token === tokens[i]).toBe(kept)
  }
})

test('a sealed message reaches the other person, and nobody else', async () => {
  be(bob)
  // Opening a session sends Bob's `pub` to the reader, before Ann asks for the room and expects to
  // get that key as `otherPub`.
  await openReaderSession()
  be(ann)
  const { room, other, otherPub } = await dmRoom('#42')
  expect([other, otherPub]).toEqual([bob.address, bob.pub])
  await sendToRoom(room, await lockText('the blue door', bob.pub, room), true)
  expect(await listDirectRooms()).toMatchObject([{ room, other }])

  be(bob)
  const [message] = await readRoom(room)
  expect(message).toMatchObject({ from: ann.address, enc: '1' })
  // Bob unlocks with the sender's key from the message and the same room that Ann locked it for.
  expect(await unlockText(message?.body ?? '', message?.pub ?? '', room)).toBe('the blue door')
  // `after` excludes the message with that id, so asking from the newest message gives an empty
  // list.
  expect(await readRoom(room, { after: message?.id ?? 0 })).toEqual([])
  await blockPerson(ann.address)

  be(ann)
  await expect(sendToRoom(room, 'again')).rejects.toThrow('This person does not take messages from you.')
  be(person('carl'))
  await expect(readRoom(room)).rejects.toThrow('not your conversation')
  await expect(dmRoom('@nobody')).rejects.toThrow('no such person')
})

test('nobody can call themselves by the number of another person in a new conversation', async () => {
  be(bob)
  await postSponsored('profile', await sign({ p: 'morvik-profile', name: 'Ann #12' }))
  be(ann)
  // The `#` is gone from the name. It introduces a number, as in `#42`, so a name that kept it
  // could pass for the holder of #12.
  expect((await dmRoom('#42')).otherName).toBe('Ann 12')
})

test('a public room can be read while the wallet is locked', async () => {
  await sendToRoom('global', 'good morning', false, true)
  // With both calls failing, the app can neither learn the active address nor sign for a new
  // session.
  facade.set({ wallet: { identityAddress: new Error('unlock first'), signRecord: new Error('unlock first') } })
  announce('quenrix:signer')
  // The reader still accepts the old session, so the app must forget it.
  forgetReaderSessions()
  // The address is unknown and no last session is left, so `openReaderSession` tries to sign and
  // the wallet's error comes through. The public room below is still readable.
  await expect(sessionAnswer('/api/chat/rooms')).rejects.toThrow('unlock first')
  expect(await readRoom('global')).toMatchObject([{ body: 'good morning', from: null, pub: null }])
})

test('the network writes the records that it pays for once, and the author pays for the others', async () => {
  be(bob)
  const post = await sign({ p: 'morvik-post', b: 'hello' })
  const { txid, sponsored } = await postNetworkRecord('post', post)
  expect(sponsored).toBe(true)
  expect(network.main.tx(txid)).not.toBeNull()
  // The very same signed record is sent again, and the network answers with the first txid instead
  // of writing a second one.
  expect((await postNetworkRecord('post', post)).txid).toBe(txid)
  expect(facade.argsOf('wallet.payScripts')).toEqual([])

  expect(await postGameRecord('maze-run', { furthest: 3 })).toBeTruthy()
  expect(facade.argsOf('wallet.payScripts')).toEqual([])
  const paid = await postGameRecord('ski-run', { time: 61 })
  // There was one payment, with a single output of 0 satoshis: the record itself. A price of 0 is
  // below the limit for asking, so no dialog is needed here.
  expect(facade.argsOf('wallet.payScripts')).toMatchObject([[[{ satoshis: 0 }]]])
  be(ann) // Ann holds #1, so the house pays for all her records.
  const free = await postGameRecord('ski-run', { time: 60 })
  expect(facade.argsOf('wallet.payScripts')).toEqual([])
  const of = (address: string) => fetch(`${network.hosts.reader}/api/quelvistor/by?addrs=${address}&limit=1`)
  for (const [address, id] of [
    [bob.address, paid],
    [ann.address, free],
  ] as const)
    expect(await (await of(address)).json()).toMatchObject({ records: [{ txid: id, tag: 'morvik-assert' }] })
})

test('nothing is paid if the reader asks for too much, or for another record', async () => {
  be(bob)
  const confirm = vi.fn(async () => false)
  const putBack = usePhone({ dialogs: { confirm, tell: async () => {}, ask: async () => null } })
  // 150,000 is above the 100,000 sats that `agreeToPrice` lets pass without a question, and
  // `confirm` answers no.
  network.reader.prices.set('morvik-assert', 150_000)
  const record = await sign({ p: 'morvik-assert', type: 'bet' })
  await expect(postNetworkRecord('post', record)).rejects.toThrow('You cancelled it, so nothing was paid.')
  expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ message: expect.stringContaining('150,000 sats') }))

  // A huge output would be expensive, since the fee depends on the size.
  network.reader.prices.clear()
  // The first output is a valid note for this record and the price is 0, so only the size can
  // cause the refusal: 6,000,000 hex digits are 3,000,000 bytes, and `agreeTo` allows 1,010,000.
  const asked = vi.spyOn(globalThis, 'fetch')
  asked.mockImplementationOnce(async () => {
    const note = { lockingScript: recordScript(record.p, record), satoshis: 0 }
    return Response.json({ outputs: [note, { lockingScript: '6a'.repeat(3_000_000), satoshis: 0 }] })
  })
  await expect(postNetworkRecord('post', record)).rejects.toThrow('The network did not prepare your record')
  asked.mockRestore()

  // The reader sends outputs for another record.
  const other = await sign({ p: 'morvik-assert', type: 'other' })
  // Keep the current `fetch` before replacing it; the replacement would otherwise call itself
  // without end.
  const honest = globalThis.fetch
  // The request goes out with the other record in its body, so the outputs that come back are well
  // formed but hold another `sig`. `carries` compares exactly that.
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) =>
    honest(url, { ...init, body: JSON.stringify({ kind: 'post', payload: other }) }),
  )
  await expect(postNetworkRecord('post', record)).rejects.toThrow('The network did not prepare your record')
  expect(facade.argsOf('wallet.payScripts')).toEqual([])
  putBack()
})

test('the question about the fee for a file uses the rate that the wallet pays', async () => {
  const confirm = vi.fn(async () => true)
  const putBack = usePhone({ dialogs: { confirm, tell: async () => {}, ask: async () => null } })
  facade.set({ wallet: { feeRate: 100 } })
  // The file size is the same both times and only the rate changes. At 100 the fee stays within
  // the limit of 100,000 sats, so nobody is asked; at 10,000 it is 504,000 sats, and the question
  // must name that sum.
  await agreeToOwnFee(50_000)
  expect(confirm).not.toHaveBeenCalled()
  facade.set({ wallet: { feeRate: 10_000 } })
  await agreeToOwnFee(50_000)
  expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ message: expect.stringContaining('504,000 sats') }))
  putBack()
})

test('most of a tip goes to the author and a little to the network, and it never costs more than the user chose', async () => {
  be(bob)
  const { txid: post } = await postNetworkRecord('post', await sign({ p: 'morvik-post', b: 'tip me' }))
  be(ann)
  const { txid, paid } = await tipPost(post, 5_000)
  expect(paid).toBe(5_000)
  expect(
    network.main
      .tx(txid)
      ?.outputs.map(({ satoshis }) => satoshis)
      .slice(0, 3),
  ).toEqual([4_750, 250, 0])
  await expect(tipPerson('@nobody', 1_000)).rejects.toThrow('no such person')

  // Only the next `fetch` gets this answer, so it has to be set again before each tip.
  const answerWith = (body: object) => vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json(body))
  const outputs = [{ to: bob.address, sats: 90_000 }]
  answerWith({ outputs, record: { p: 'morvik-tip' } })
  await expect(tipPost(post, 1_000)).rejects.toThrow('more than that tip')
  answerWith({ outputs, record: { p: 'morvik-pass', session: bob.pub } })
  // 100,000 covers the 90,000 asked, so the sum is no reason to refuse. Here it is the kind of
  // record, and in the next case the huge note.
  await expect(tipPost(post, 100_000)).rejects.toThrow('other than a tip')
  answerWith({ outputs, record: { p: 'morvik-tip', note: 'x'.repeat(3_000_000) } })
  await expect(tipPost(post, 100_000)).rejects.toThrow('other than a tip')
  // The one call is the honest tip above; none of the three altered answers reached the wallet.
  expect(facade.argsOf('wallet.send')).toHaveLength(1)
})

test.each([
  ['a larger sum', { satoshis: 900_000 }],
  ['another payee', { satoshis: 900, extraOutputs: [{ to: bob.address, satoshis: 900_000 }] }],
  ['everything', { satoshis: 900, sweep: true }],
  ['the change', { satoshis: 900, changeSourceId: 'eve' }],
])(
  'a tip never costs more than the user chose, though a stranger’s wallet file has noted %s for it',
  async (_, asked) => {
    // The id must equal the one that `tipPerson` builds for this payer, path and sum (`%2342` is
    // `#42` encoded), or the planted note would not be found. In the last three cases 900 is
    // within the 1,000 chosen, so the extra field alone must cause the refusal.
    const id = JSON.stringify([ann.address, ['/api/tip/quote-to/%2342', 1_000, 'quenrix-wallet']])
    const note = { id, at: Date.now(), said: { request: { to: bob.address, ...asked } } }
    localStorage.setItem('quenrix.paid.tips.v1', JSON.stringify([note]))
    await expect(tipPerson('#42', 1_000)).rejects.toThrow('more than that tip')
    expect(facade.argsOf('wallet.send')).toEqual([])
    localStorage.removeItem('quenrix.paid.tips.v1')
  },
)

test('if the user switches wallets while a tip is prepared, it is not paid', async () => {
  const fetchNow = globalThis.fetch
  const slow = vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...asked) => {
    const answer = await fetchNow(...asked)
    // Bob becomes active after the reader has answered Ann's request but before the app sees the
    // answer, so the tip was prepared for one wallet and would be paid by another.
    be(bob)
    return answer
  })
  await expect(tipPerson('#42', 1_000)).rejects.toThrow('You switched to another wallet')
  slow.mockRestore()
  expect(facade.argsOf('wallet.send')).toEqual([])
})

test('flags are won by a code or by knowing a text', async () => {
  expect(await matchSecretFlag('the lamp is out')).toBeNull()
  // The app hashes the text with the label to get the secret, and hashes the secret again to
  // compare it with the reader's list. The claim then sends the secret, which the list itself does
  // not reveal.
  const won = await matchSecretFlag('the lamp is in the window')
  expect(won?.name).toBe('Lantern bearer')
  const claim = { flag: won?.code ?? '', secret: won?.secret ?? '' }
  expect(await claimFlag(claim)).toEqual({ flag: { name: 'Lantern bearer' }, already: false })
  expect((await claimFlag(claim)).already).toBe(true)
  await expect(claimFlag({ flag: 'lantern', secret: 'ab' })).rejects.toThrow('No flag goes by that code.')
  expect((await claimFlag({ code: 'first-light' })).flag?.name).toBe('First light')
})

test('only founders give orders to the house', async () => {
  network.reader.lowTill = 'Two days of records are left.'
  expect(await postAdminRecord('/admin/house/money')).toMatchObject({
    low: true,
    lowWhy: 'Two days of records are left.',
  })
  be(bob)
  await expect(postAdminRecord('/admin/house/money')).rejects.toThrow('Only the founders may do that.')
})

test('people are found by name, handle and number', async () => {
  be(bob)
  await postSponsored('profile', await sign({ p: 'morvik-profile', name: 'Bob Stone', dh: 42 }))
  // Bob holds 42 and 7, and his profile shows 42 through `dh`. A search for `#7` therefore finds
  // him too, but reports 42.
  for (const asked of ['stone', '#7', '42'])
    expect(await searchPeople(asked)).toMatchObject([{ addr: bob.address, name: 'Bob Stone', number: 42 }])
})

test('a tip whose answer was lost is paid once, whatever time it is when it is pressed again', async () => {
  const { txid: post } = await postNetworkRecord('post', await sign({ p: 'morvik-post', b: 'tip me, too' }))
  const sent: unknown[] = []
  const { send } = walletOf(network, ann)
  facade.set({
    wallet: {
      send: (request) => {
        sent.push(request)
        // Only the first attempt loses its answer. Later ones go to the real `send` of Ann's
        // wallet.
        if (sent.length === 1) return new Failure('outcome-unknown', 'No answer.')
        return typeof send === 'function' ? send(request) : new Error('no')
      },
    },
  })
  // The first attempt happens while the app believes it is two days earlier, so the stored tip
  // carries that time.
  heardNetworkTime(Date.now() - 2 * 86_400_000)
  await expect(tipPost(post, 5_000)).rejects.toThrow('No answer.')
  // Act as if the app was restarted: it reads the stored tips again, and does not know yet that the clock is wrong.
  localStorage.setItem('quenrix.paid.tips.v1', `${localStorage.getItem('quenrix.paid.tips.v1')} `)
  heardNetworkTime(Date.now())
  const later = Date.now() + 3_600_000
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  await tipPost(post, 5_000)
  await tipPost(post, 5_000)
  // The second press repeats the unanswered request unchanged, although the time has moved on.
  // Once that is answered the tip is settled, so the third press makes a new request.
  expect(sent[1]).toEqual(sent[0])
  expect(sent[2]).not.toEqual(sent[0])
})
