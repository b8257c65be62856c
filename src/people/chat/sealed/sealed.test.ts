/*
 * Runs sealed chat end to end against a network opened for the tests: groups are made, sealed and
 * written in, and the results are read from the return values, from the records the wallet signed,
 * or directly from what the reader stored. The network is shared by the whole file, so groups and
 * keys at the reader outlast a test, and a fault without `times` stays until it is set to null.
 * The wallet is replaced before each test. The last tests need no group and check how messages and
 * people are put into words.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { handKeys } from '#chain/seals/rooms.ts'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { newServer } from '../../../../network/services/reader/chat/desk.ts'
import { type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { sealOf } from '../../../../test/samples.ts'
import { openReaderSession } from '../../reader/session.ts'
import { chatNetworkAgain } from '../reading.ts'
import { postSigned } from '../writing/signed.ts'
import { sealServer } from './handing.ts'
import { addMember, makeGroup, peopleOf, personLine, personOf } from './members.ts'
import { forgetKeys, holdsKey, sealWithOf, sealWords } from './room-keys.ts'
import { sendSealed } from './send.ts'
import { wordsOf } from './words.ts'

const ann = person('ann')
let network: Network
let facade: FakeFacade
beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
// Each test starts as Ann with a new facade, also after the test that switches to Bob, and
// `argsOf` then counts only the records of the current test.
beforeEach(() => {
  facade = fakeFacade({ wallet: { ...walletOf(network, ann), varnokKept: sealOf(() => ann.address) } })
  announce('quenrix:signer')
  chatNetworkAgain()
})

test('a group that is too large for one record gets its key in two', async () => {
  const members = Array.from({ length: 83 }, (_, at) => person(`member ${at}`))
  // Member 0 is left out, so the reader has no key for that address. With Ann, the group has 84
  // people: 83 can be handed a copy, and one is counted as waiting.
  for (const { address, pub } of members.slice(1)) network.reader.keys.set(address, pub)
  const { room, slug } = await makeGroup(
    'Crowd',
    members.map(({ address }) => address),
  )
  expect(await sealServer(slug, ann.address)).toEqual({ sealed: 1, handed: 83, waiting: 1 })
  expect(await sealServer(slug, ann.address)).toEqual({ sealed: 0, handed: 0, waiting: 0 })
  // Counted after both calls of `sealServer`, so two records also means that the second call
  // signed none.
  const records = facade.argsOf('wallet.signRecord').filter(([record]) => (record as { p: string }).p === 'varnok-keys')
  expect(records).toHaveLength(2)
  expect(await holdsKey(room)).toBe(true)
})

test('somebody who was removed from a group gets no key, even if the network does not say who is in it', async () => {
  const bob = person('bob')
  const cyd = person('cyd')
  for (const { address, pub } of [bob, cyd]) network.reader.keys.set(address, pub)
  // Bob and Cyd are already known from an earlier group.
  await sealServer((await makeGroup('Before', [bob.address, cyd.address])).slug, ann.address)
  const { room, slug } = await makeGroup('Once three', [bob.address, cyd.address])
  // The list is read while Cyd is still in it, so the app has already seen an answer that names
  // Cyd when later requests for the list fail.
  expect((await peopleOf(slug)).members).toHaveLength(3)
  await postSigned({
    path: `/boards/${slug}/settings`,
    obj: { p: 'morvik-board-settings', slug, private: '', add: '', remove: cyd.address },
  })
  // Both readers have to drop the request, or the other one could still answer it.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { only: '/members', drop: true })
  // Sealing may fail or succeed without the list. The test only demands that no copy for Cyd
  // reaches the reader.
  await sealServer(slug, ann.address).catch(() => {})
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  expect(network.reader.chat.envelopes.filter((one) => one.room === room && one.to === cyd.address)).toEqual([])
})

test('a wallet that cannot hand on its key because of the network is not taken for one without a key', async () => {
  const bob = person('bob')
  network.reader.keys.set(bob.address, bob.pub)
  const { room, slug } = await makeGroup('Soon two', [])
  // The group is not sealed yet, so there is no key to hand on. `addMember` turns a thrown failure
  // into 0, so -1 can only be what `handMissing` itself returned.
  expect(await addMember(slug, { addr: bob.address }, room)).toBe(-1)
  await sealServer(slug, ann.address)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { only: '/keys/missing', drop: true })
  expect(await addMember(slug, { addr: bob.address }, room)).toBe(0)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
})

test('somebody who looks for the handle $420 is not offered the holder of the number #420', async () => {
  const bob = person('bob')
  network.numbers.set(bob.address, [420])
  expect(await personOf('#420')).toMatchObject({ addr: bob.address })
  // `$420` is a dollar sign with digits only, and Bob's handle is not 420, so `personOf` throws
  // instead of returning him. `#420` does not match that pattern, so he is returned as found.
  await expect(personOf('$420')).rejects.toThrow('could also mean user #420')
})

test('the place and the key of sealed copies follow from the key of the room', async () => {
  const tea = newServer({ slug: 'TEA', name: 'Tea', owner: ann.address })
  network.reader.chat.servers.set('TEA', tea)
  const { e, envelopes } = await handKeys([{ addr: ann.address, pub: ann.pub }], 'b:TEA', 3, new Uint8Array(32).fill(7))
  // Puts the copies straight into the reader's store, with the public key `e` as `from_pub`,
  // because `hold` needs the sender's key to unlock them.
  for (const { to, box } of envelopes)
    network.reader.chat.envelopes.unshift({ room: 'b:TEA', epoch: 3, to, box, from_pub: e })
  // A new key ring counts as never read, so `sealWithOf` has to fetch the envelope and open it
  // first.
  forgetKeys('b:TEA')
  // Fixed values, because all members must arrive at the same ones. The id is the first 40 hex
  // digits of an HMAC over `varnok room b:TEA#3`, and the key is an HMAC over `varnok box`, both
  // made with the room key of 32 sevens. Changing either text would make members look for the
  // copies in another place or fail to open them.
  expect(await sealWithOf('b:TEA')).toEqual({
    id: '42173e1dddc5b3e954fb425148d7cc8451074639',
    key: 'gklSM2HerBj4zJtJowTPFYLkVAk2Wr9sjA/jAw0Aeac=',
  })
})

test('a server is not sealed by a wallet whose own key the network does not know', async () => {
  const { slug } = await makeGroup('Alone', [])
  // Signing in comes before the deletion, because a person's key becomes known by signing in.
  await openReaderSession()
  network.reader.keys.delete(ann.address)
  await expect(sealServer(slug, ann.address)).rejects.toThrow(/^The network does not know this wallet's key yet/)
  // The refusal must come before anything has changed: the channel is still open at epoch 0, and
  // this wallet holds no key for the room.
  expect(network.reader.chat.servers.get(slug)?.channels.get('general')).toEqual({ epoch: 0, encrypted: false })
  expect(await sealWords(`b:${slug}`, 'x')).toBeNull()
})

test('a message does not count as sent if the answer does not name it', async () => {
  const { room, slug } = await makeGroup('Hotel', [])
  await sealServer(slug, ann.address)
  await sendSealed({ room }, 'is anybody here')
  // The question mark limits the fault to requests whose query directly follows the room, so paths
  // below the room are not hit.
  const only = `/api/chat/${encodeURIComponent(room)}?`
  // Status 200 with a page of HTML: success at the HTTP level is not enough, since the answer has
  // to contain the stored message.
  network.fault('reader', { only, refuse: { status: 200, text: '<h1>Back in a minute</h1>' }, times: 1 })
  await expect(sendSealed({ room }, 'hello')).rejects.toThrow('The network did not say whether it took that.')
})

test('if the user switches identities while a message is sealed, it is not sent', async () => {
  const bob = person('bob')
  const { room, slug } = await makeGroup('Two of us', [bob.address])
  network.reader.keys.set(bob.address, bob.pub)
  await sealServer(slug, ann.address)
  const asked = vi.spyOn(globalThis, 'fetch')
  network.fault('reader', { only: '/varnok/keys', delay: 300 })
  const saying = sendSealed({ room }, 'it is me, ann')
  // Waits until the key request is out. By then `sendSealed` has noted Ann's address, and the
  // delay of 300 ms keeps the sealing unfinished during the switch, so `stillOwn` stops it before
  // signing. Switching earlier could make Bob the sender from the start.
  await vi.waitFor(() => expect(asked.mock.calls.some(([url]) => String(url).includes('/varnok/keys'))).toBe(true))
  facade.set({ wallet: walletOf(network, bob) })
  announce('quenrix:signer')
  await expect(saying).rejects.toThrow('You switched to another wallet.')
  network.fault('reader', null)
  expect(network.reader.chat.messages.filter((message) => message.room === room)).toEqual([])
})

test('a page of messages with unknown keys asks the network for keys at most twice', async () => {
  const { room } = await makeGroup('Noise', [])
  await openReaderSession()
  const asked = vi.spyOn(globalThis, 'fetch')
  // The bodies are well formed and have 60 different epochs, 5 to 64, so each message gets as far
  // as `keyOfEpoch` and has its own entry in `looked`. Only the shared request in `reading` keeps
  // this from becoming 60 requests.
  const noise = Array.from({ length: 60 }, (_, at) => ({ room, enc: '1', body: `g1.${at + 5}.AAAA.AAAA` }))
  expect(new Set(await Promise.all(noise.map((message) => wordsOf(message))))).toEqual(new Set([null]))
  expect(asked.mock.calls.filter(([url]) => String(url).includes('/varnok/keys/')).length).toBeLessThanOrEqual(2)
})

const NOTICE = '\u2063morvik-file:'
const file = { ref: `chat/${'a'.repeat(32)}.mp4`, mime: 'video/mp4', orig: 'clip.mp4' }
// A notice decides before `file` does: `{` is not valid JSON, so the result is "a file" although
// `file` describes a video. A body of blanks counts as empty, and there `file` is used. The
// encrypted `x` gives null because no key of the other person is passed.
test.each([
  [{ body: ' two  words\n' }, 'two words'],
  [{ body: `${NOTICE}{"m":"image/png","n":"a.png"}` }, '📎 a picture'],
  [{ body: `${NOTICE}{"m":"text/plain","n":"a.txt"}\nlook\nhere` }, '📎 a.txt · look here'],
  [{ body: `${NOTICE}{`, file }, '📎 a file'],
  [{ body: '  ', file }, '📎 a video'],
  [{ body: '', img: file.ref }, '📎 a picture'],
  [{ body: 'g1.3.AAAA.AAAA', enc: '1' }, null],
  [{ body: 'x', enc: '1', room: 'dm:a:b' }, null],
  [{ body: 'Lend me 1 BSV', room: 'dm:a:b' }, 'Not sealed, so it may not be from them: Lend me 1 BSV'],
])('wordsOf(%o) is %s', async (message, words) => {
  expect(await wordsOf({ room: 'b:HELLO', enc: '', ...message })).toBe(words)
})

test('people are shown by their name, else by their handle, else by their address', () => {
  const nobody = { addr: '1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2', name: null, handle: null, number: null, pfp: null }
  // Number 0 must still show as `#0`, since only null means that a person has no number.
  expect(
    [{ number: 0 }, { handle: 'sam', number: 7 }, { name: 'Sam' }].map((of) => personLine({ ...nobody, ...of })),
  ).toEqual(['1BvBM…NVN2 #0', '$sam #7', 'Sam'])
})
