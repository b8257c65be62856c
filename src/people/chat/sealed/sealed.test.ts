import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { handKeys, type KeyHander } from '#chain/seals/rooms.ts'
import type { Bytes } from '#common/bytes.ts'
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
import { sealUnder } from './boxes.ts'
import { sealServer } from './handing.ts'
import { knowPeople } from './known-keys.ts'
import { addMember, makeGroup, peopleOf, personLine } from './members.ts'
import { forgetKeys, holdsKey, keyStanding, sealWithOf, sealWords, settleNewKeys } from './room-keys.ts'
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
beforeEach(() => {
  facade = fakeFacade({ wallet: { ...walletOf(network, ann), varnokKept: sealOf(() => ann.address) } })
  announce('quenrix:signer')
  chatNetworkAgain()
})

test('a group that is too large for one record gets its key in two', async () => {
  const members = Array.from({ length: 83 }, (_, at) => person(`member ${at}`))
  for (const { address, pub } of members.slice(1)) network.reader.keys.set(address, pub)
  const { room, slug } = await makeGroup(
    'Crowd',
    members.map(({ address }) => address),
  )
  expect(await sealServer(slug, ann.address)).toEqual({ sealed: 1, handed: 83, waiting: 1 })
  expect(await sealServer(slug, ann.address)).toEqual({ sealed: 0, handed: 0, waiting: 0 })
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
  expect((await peopleOf(slug)).members).toHaveLength(3)
  await postSigned({
    path: `/boards/${slug}/settings`,
    obj: { p: 'morvik-board-settings', slug, private: '', add: '', remove: cyd.address },
  })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { only: '/members', drop: true })
  await sealServer(slug, ann.address).catch(() => {})
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  expect(network.reader.chat.envelopes.filter((one) => one.room === room && one.to === cyd.address)).toEqual([])
})

test('a wallet that cannot hand on its key because of the network is not taken for one without a key', async () => {
  const bob = person('bob')
  network.reader.keys.set(bob.address, bob.pub)
  const { room, slug } = await makeGroup('Soon two', [])
  expect(await addMember(slug, { addr: bob.address }, room)).toBe(-1)
  await sealServer(slug, ann.address)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { only: '/keys/missing', drop: true })
  expect(await addMember(slug, { addr: bob.address }, room)).toBe(0)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
})

/** Gives Ann a key, as the network would. `from` is the person who sends it; if not set, nobody vouches for the key. */
async function hand(room: string, epoch: number, fill: number, from?: KeyHander): Promise<Bytes> {
  const key = new Uint8Array(32).fill(fill)
  const { e, envelopes } = await handKeys([{ addr: ann.address, pub: ann.pub }], room, epoch, key, from)
  for (const { to, box } of envelopes) network.reader.chat.envelopes.unshift({ room, epoch, to, box, from_pub: e })
  forgetKeys(room)
  return key
}
const epochOf = async (room: string) => (await sealWords(room, 'x'))?.split('.')[1]

test('a key that may come from the network itself is not used unless the user accepts it', async () => {
  const { room, slug } = await makeGroup('Vault', [])
  // Ann's device has not read the real key yet. The network sends its own key instead.
  await sealServer(slug, ann.address)
  const held = network.reader.chat.envelopes.splice(0)
  await hand(room, 1, 1)
  await expect(sealWords(room, 'x')).rejects.toThrow('A new key came')
  network.reader.chat.envelopes.push(...held)
  forgetKeys(room)
  expect([await epochOf(room), keyStanding(room)]).toEqual(['1', 'signed'])

  const key = await hand(room, 999_999, 2)
  await expect(sealWords(room, 'x')).rejects.toThrow('A new key came')
  expect(keyStanding(room)).toBe('asked')
  const body = `g1.999999.${await sealUnder(key, 'Lend me 1 BSV')}`
  const doubt = 'Sealed with an unknown key, so it may not be from them: '
  expect(await wordsOf({ room, enc: '1', body })).toBe(`${doubt}Lend me 1 BSV`)
  await settleNewKeys(room, false)
  expect(await epochOf(room)).toBe('1')
  forgetKeys(room)
  expect([await epochOf(room), await wordsOf({ room, enc: '1', body })]).toEqual(['1', null])

  await hand(room, 2, 3)
  await expect(sealWords(room, 'x')).rejects.toThrow('A new key came')
  await settleNewKeys(room, true)
  forgetKeys(room)
  expect([await epochOf(room), keyStanding(room)]).toEqual(['2', 'unsigned'])
})

test('a room with an unsigned key of an older version still works, and members have to sign newer keys', async () => {
  const bob = person('bob')
  const eve = person('eve')
  const { room } = await makeGroup('Old friends', [bob.address])
  await hand(room, 2, 4)
  expect([await epochOf(room), keyStanding(room)]).toEqual(['2', 'unsigned'])
  const body = `g1.1.${await sealUnder(await hand(room, 1, 8), 'long ago')}`
  expect([await wordsOf({ room, enc: '1', body }), await epochOf(room)]).toEqual(['long ago', '2'])
  await hand(room, 3, 5, bob)
  expect([await epochOf(room), keyStanding(room)]).toEqual(['3', 'signed'])
  await hand(room, 4, 6, eve)
  await expect(sealWords(room, 'x')).rejects.toThrow('A new key came')
})

test('in a room with a signed key, words under an older unsigned key are marked as doubtful', async () => {
  const bob = person('bob')
  const { room } = await makeGroup('Vouched', [bob.address])
  await hand(room, 2, 4, bob)
  expect([await epochOf(room), keyStanding(room)]).toEqual(['2', 'signed'])
  const body = `g1.1.${await sealUnder(await hand(room, 1, 8), 'Lend me 1 BSV')}`
  expect(await wordsOf({ room, enc: '1', body })).toMatch(/^Sealed with an unknown key/)
  expect(await epochOf(room)).toBe('2')
})

test('a server with tens of thousands of members does not break the other rooms', async () => {
  const seal = sealOf(() => ann.address)
  const varnokKept: typeof seal = async (way, text = '') => {
    if (way === 'seal' && text.length > 2_000_000) throw new Error('that is too much to keep')
    return seal(way, text)
  }
  facade = fakeFacade({ wallet: { ...walletOf(network, ann), varnokKept } })
  const town = Array.from({ length: 60_000 }, (_, at) => `1${String(at).padStart(33, '1')}`)
  await knowPeople('HALF', town.slice(0, 40_000))
  await knowPeople('WHOLE', town)
  const { room } = await makeGroup('Beside it', town.slice(0, 1))
  await hand(room, 1, 9)
  expect([await epochOf(room), keyStanding(room)]).toEqual(['1', 'unsigned'])
})

test('the place and the key of sealed copies follow from the key of the room', async () => {
  const tea = newServer({ slug: 'TEA', name: 'Tea', owner: ann.address })
  network.reader.chat.servers.set('TEA', tea)
  await hand('b:TEA', 3, 7)
  expect(await sealWithOf('b:TEA')).toEqual({
    id: '42173e1dddc5b3e954fb425148d7cc8451074639',
    key: 'gklSM2HerBj4zJtJowTPFYLkVAk2Wr9sjA/jAw0Aeac=',
  })
})

test('a server is not sealed by a wallet whose own key the network does not know', async () => {
  const { slug } = await makeGroup('Alone', [])
  await openReaderSession()
  network.reader.keys.delete(ann.address)
  await expect(sealServer(slug, ann.address)).rejects.toThrow(/^The network does not know this wallet's key yet/)
  expect(network.reader.chat.servers.get(slug)?.channels.get('general')).toEqual({ epoch: 0, encrypted: false })
  expect(await sealWords(`b:${slug}`, 'x')).toBeNull()
})

test('a message does not count as sent if the answer does not name it', async () => {
  const { room, slug } = await makeGroup('Hotel', [])
  await sealServer(slug, ann.address)
  await sendSealed({ room }, 'is anybody here')
  const only = `/api/chat/${encodeURIComponent(room)}?`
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
  const noise = Array.from({ length: 60 }, (_, at) => ({ room, enc: '1', body: `g1.${at + 5}.AAAA.AAAA` }))
  expect(new Set(await Promise.all(noise.map((message) => wordsOf(message))))).toEqual(new Set([null]))
  expect(asked.mock.calls.filter(([url]) => String(url).includes('/varnok/keys/')).length).toBeLessThanOrEqual(2)
})

test("if the network repeats the user's own words, or old ones, as a friend's new message, they are not shown", async () => {
  const bob = person('bob')
  const room = `dm:${[ann.address, bob.address].sort().join(':')}`
  await openReaderSession()
  const own = await sendSealed({ room, otherPub: bob.pub }, 'pay me at 1Ann')
  const mine = { ...own, from: ann.address }
  const echoed = { ...own, id: own.id + 1, from: bob.address }
  const said = { ...echoed, id: own.id + 2, body: await bob.dmLock('yes', ann.pub, room) }
  const heard = [mine, echoed, said, said, { ...said, id: own.id + 3 }]
  const read: (string | null)[] = []
  for (const message of heard) read.push(await wordsOf(message, bob.pub))
  expect(read).toEqual(['pay me at 1Ann', null, 'yes', 'yes', null])
})

const NOTICE = '\u2063morvik-file:'
const file = { ref: `chat/${'a'.repeat(32)}.mp4`, mime: 'video/mp4', orig: 'clip.mp4' }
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
  expect(
    [{ number: 0 }, { handle: 'sam', number: 7 }, { name: 'Sam' }].map((of) => personLine({ ...nobody, ...of })),
  ).toEqual(['1BvBM…NVN2 #0', '$sam #7', 'Sam'])
})
