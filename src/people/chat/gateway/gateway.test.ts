/*
 * Runs the chat's operations through `varnokOp` against a test network that is opened once and
 * shared by the tests in turn, with a fake wallet made anew before each one. Two tables cover
 * refused requests and the names of saved files; the other tests follow an operation through the
 * network, then check its answer and what the wallet was asked to do. Messages and files stay in
 * the shared network from one test to the next, while faults are cleared after each.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { fromBase64, fromHex, toHex } from '#common/bytes.ts'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { usePhone } from '#phone/phone.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { chatNetworkAgain, UNREACHABLE } from '../reading.ts'
import { varnokOp } from './varnok-op.ts'

const ann = person('ann')
const bob = person('bob')
/**
 * Sorting gives the same room whichever of the two people is named first.
 */
const DM = `dm:${[ann.address, bob.address].sort().join(':')}`

let network: Network
let facade: FakeFacade
// The hosts come from the opened network, so `setHosts` has to follow `openNetwork`.
beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  setHosts(network.hosts)
  network.main.pay(ann.address)
})
afterAll(() => network.close())
beforeEach(() => {
  // The later counts from `argsOf` rely on this new facade: its list of calls starts empty, so
  // payments of an earlier test are not counted.
  facade = fakeFacade({ wallet: { ...walletOf(network, ann), varnokKept: async () => '' } })
  announce('quenrix:signer')
  // After a failed connection the chat refuses to ask again for a while. This ends that wait,
  // which would otherwise reach into the test after the one without a connection.
  chatNetworkAgain()
})
// Runs even when an expectation failed, so a fake timer or a dropped host cannot spoil the tests
// that follow.
afterEach(() => {
  vi.useRealTimers()
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
})

const live = vi.fn()
/**
 * Keeps only `value`. The test that needs the transferred bytes as well calls `varnokOp` itself.
 */
const op = async (name: string, args: Record<string, unknown> = {}) => (await varnokOp(name, args, { live })).value
const chat = { p: 'morvik-chat', room: 'global', body: 'hi' }
/**
 * Returns a fixed pair of name and arguments, so it can be spread both into a row of the table and
 * into a call of `op`.
 */
const signed = (path: string, obj: object, extra: object = {}) => ['signed', { path, obj, extra }] as const
const KEY = bob.pub

// Each row holds a title, an operation, its arguments and the expected message. Many miss a rule
// narrowly: 63 digits where a hash needs 64, or 26,214,401 bytes where 25 MB is 26,214,400.
// "/chat/%2E%2E/messages" even fits the pattern for messages, because a segment bars only "/", "?"
// and "#"; `isUnsafePath` is what refuses it. "constructor" is a name that every plain object
// inherits, so a careless lookup by name would find something.
test.each([
  ['a path with a query of its own', 'get', { path: '/chat/rooms?x=1' }, 'Varnok cannot ask the network for that.'],
  ['a path that leaves its room', 'get', { path: '/chat/%2E%2E/messages' }, 'Varnok cannot ask the network for that.'],
  ['an encoded dot', 'bytes', { path: '/chat/file/%2e%2e' }, 'Varnok cannot fetch that.'],
  ['a hash that is too short', 'bytes', { path: `/b/${'a'.repeat(63)}` }, 'Varnok cannot fetch that.'],
  ['a search in a sealed box', 'find', { room: 'sealed:ab', q: 'word' }, 'Varnok cannot ask the network for that.'],
  [
    'a seal for a public room',
    'lock',
    { room: 'global', pub: KEY, text: 'x' },
    "Only Varnok's own conversations are sealed here.",
  ],
  ['a long text', 'lock', { room: DM, pub: KEY, text: 'x'.repeat(200_001) }, 'That is too long to seal.'],
  ['a box that is not sealed', 'open', { room: DM, pub: KEY, box: 'x' }, 'That is not a sealed box.'],
  ['a tag for two', 'tag', { room: DM, pub: KEY }, "Only a sealed room's key has a tag."],
  ['an unknown operation', 'constructor', {}, 'Quenrix does not know that.'],
  ['a payment as a record', ...signed('/chat/global', { p: 'morvik-board-buy' }), 'Varnok cannot have that signed.'],
  ['a record on another path', ...signed('/chat/global/react', chat), 'Varnok cannot have that signed.'],
  [
    'a field with a capital',
    ...signed('/chat/global', { ...chat, Body: 'x' }),
    'Varnok asked to sign something that is not a record.',
  ],
  ['another room', ...signed('/chat/other', chat), 'That message is for another room.'],
  ['another server', ...signed('/boards/TEA/nick', { p: 'varnok-nick', slug: 'MILK' }), 'That is for another server.'],
  [
    'another group',
    ...signed('/varnok/groups/A/end', { p: 'varnok-group-end', slug: 'B' }),
    'That is for another group.',
  ],
  ['an unknown extra', ...signed('/chat/global', chat, { pay: 1 }), 'Varnok sent something extra it may not.'],
  [
    'a file with a ban',
    ...signed('/boards/T/moderate', { p: 'varnok-mod', slug: 'T' }, { file: 'x' }),
    'A file goes only with a message.',
  ],
  ['a flag in capitals', ...signed('/chat/global', chat, { flag: 'UK' }), 'That is not a flag.'],
  ['a name of one letter', 'buy', { slug: 'tea', name: ' x ' }, 'Give your server a name.'],
  ['an invite for three days', 'invite', { slug: 'TEA', days: 3 }, /^An invite lasts a day/],
  ['a setting of a far time', 'prefs', { slug: 'TEA', mutedUntil: 1e11 }, 'That is not a time.'],
  [
    'another kind of setting',
    'post',
    { path: '/varnok/self', body: { slug: 'TEA' } },
    'Varnok cannot send the network that.',
  ],
  ['an unsealed move', 'move', { room: 'b:TEA' }, "Only a sealed room's own messages are moved, and only sealed."],
  ['a file of 26 MB', 'upload', { bytes: new ArrayBuffer(26_214_401) }, 'A file can be up to 25 MB.'],
  ['a film as a meme', 'meme-add', { contentType: 'video/mp4' }, 'A meme is a picture: PNG, JPEG, GIF or WebP.'],
])('%s is refused before anything is signed or asked', async (_, name, args, message) => {
  await expect(op(name, args)).rejects.toThrow(message)
  // Catches a check that comes too late, when the right message is thrown but the wallet has
  // already signed.
  expect(facade.argsOf('wallet.signRecord')).toEqual([])
})

test('without a connection, the chat shows the page that it kept, and does not ask the network again at once', async () => {
  const path = '/chat/global/messages'
  await op('signed', { path: '/chat/global', obj: { ...chat, t: '5', pass: 'x' }, extra: { flag: '' } })
  const messages = expect.arrayContaining([expect.objectContaining({ body: 'hi' })])
  expect(await op('get', { path })).toMatchObject({ messages })
  // Both hosts must drop the request, since the second could still answer for the first.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  expect(await op('get', { path })).toMatchObject({ messages, kept: expect.any(Number) })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  // The hosts answer again by now, yet the request fails because the chat still waits after the
  // last failure. This test has not read the path before, so it has no kept page to show.
  await expect(op('get', { path: '/varnok/joined' })).rejects.toThrow(UNREACHABLE)
  chatNetworkAgain()
  expect(await op('get', { path: '/varnok/joined' })).toEqual({ joined: [] })
  // A refusal from a network that does answer arrives with the network's own text, not as
  // `UNREACHABLE`.
  await expect(op('get', { path: '/varnok/who/nobody' })).rejects.toThrow('no such person')
  expect(await op('get', { path })).not.toHaveProperty('kept')
})

test('a record on chain is only paid for if the network prepared that very record', async () => {
  const nick = signed('/boards/HELLO/nick', { p: 'varnok-nick', slug: 'HELLO', nick: ' An\u0007n ' })
  expect(await op(...nick)).toMatchObject({ ok: true, nick: 'Ann', txid: expect.any(String) })
  expect(facade.argsOf('wallet.payScripts')).toHaveLength(1)

  const refuse = (status: number, body: object) =>
    network.fault('reader', { only: '/records/prepare', refuse: { status, text: JSON.stringify(body) } })
  // The status is 200, but the outputs do not hold the record, so the operation must throw instead
  // of paying for them.
  refuse(200, { outputs: [{ lockingScript: '51', satoshis: 1 }] })
  await expect(op(...nick)).rejects.toThrow('The network did not prepare your record, so nothing was paid.')
  refuse(404, {})
  expect(await op(...nick)).toEqual({ ok: true })
  // Still the one payment from the start of this test: neither the wrong outputs nor the 404 led
  // to another. After the 404 the record is accepted without a `txid`.
  expect(facade.argsOf('wallet.payScripts')).toHaveLength(1)
})

test('an uploaded photo gets a name of its own, and can be sent and read, but without what the camera wrote', async () => {
  // Of these 16 bytes, the eight from "fffe" to "6d65" must be gone when the file is read back.
  const { buffer: taken } = fromHex('ffd8fffe0006686f6d65ffda0002ffd9')
  const { file } = (await op('upload', { bytes: taken, mime: 'image/png', name: 'größe 🫖.png' })) as { file: string }
  expect(file).toMatch(/^chat\/[0-9a-f]{32}\.png$/)
  const sent = await op('signed', { path: '/chat/global', obj: { ...chat, body: 'look' }, extra: { file: { file } } })
  expect(sent).toMatchObject({ message: { file: { ref: file, mime: 'image/png' } } })
  // `slice(5)` cuts off "chat/", because the path to read a file takes only the rest of its name.
  const { value, transfer } = await varnokOp('bytes', { path: `/chat/file/${file.slice(5)}` }, { live })
  expect(value).toMatchObject({ type: 'image/png' })
  expect(transfer?.map((bytes) => toHex(new Uint8Array(bytes as ArrayBuffer)))).toEqual(['ffd8ffda0002ffd9'])
})

// A name of 120 characters stays whole, as 112 + 8 shows. One of 124 becomes 99 characters, "…"
// and the last 20. The Chinese name has just 104 characters but 304 bytes, over the limit of 255,
// so it is cut to 59 + 1 + 20 characters, which take 232 bytes.
test.each([
  ['an ordinary name', 'größe 🫖.tar.gz', 'größe 🫖.tar.gz'],
  ['a name that runs backwards', 'cats\u202egpj.apk', 'cats gpj.apk'],
  ['many blanks before its ending', `cats.png${' '.repeat(90)}.apk`, 'cats.png .apk'],
  ['a long name', `${'a'.repeat(112)}.apk.png`, `${'a'.repeat(112)}.apk.png`],
  ['a very long name', `${'a'.repeat(116)}.apk.png`, `${'a'.repeat(99)}…${'a'.repeat(12)}.apk.png`],
  ['a long Chinese name', `${'茶'.repeat(100)}.png`, `${'茶'.repeat(59)}…${'茶'.repeat(16)}.png`],
  ['a path as its name', '../a:b.png', '.._a_b.png'],
  ['an invisible name', '\u200b', 'file'],
])('a file with %s is saved under one whose ending people can read', async (_, name, saved) => {
  const shareFile = vi.fn(async () => {})
  const putBack = usePhone({ sharing: { share: async () => {}, shareFile, dropOldFiles: async () => {} } })
  await op('save', { bytes: new ArrayBuffer(1), name })
  expect(shareFile).toHaveBeenCalledWith(expect.objectContaining({ name: saved }))
  putBack()
})

test('an upload that fails at the first host does not start again at the second one', async () => {
  network.fault('reader', { only: '/chat/upload', drop: true })
  await expect(op('upload', { bytes: new ArrayBuffer(77) })).rejects.toThrow()
  network.fault('reader', null)
  // The length of 77 bytes marks this upload, as no other test here sends a file of that size.
  expect([...network.reader.chat.files.values()].filter(({ bytes }) => bytes.length === 77)).toEqual([])
})

test('a chat server is only bought once the user has agreed to its price', async () => {
  const confirm = vi.fn(async () => false)
  const putBack = usePhone({ dialogs: { confirm, tell: async () => {}, ask: async () => null } })
  const server = { slug: 'milk', name: 'Milk bar' }
  await expect(op('buy', server)).rejects.toThrow('You cancelled it, so nothing was paid.')
  // The same purchase is repeated with only the user's answer changed, so the answer alone decides
  // whether it is paid.
  confirm.mockResolvedValue(true)
  expect(await op('buy', server)).toMatchObject({ slug: 'MILK', txid: expect.any(String) })
  expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ message: 'It costs 0.2 BSV, paid from this wallet.' }))
  expect(await op('get', { path: '/boards' })).toMatchObject({
    boards: expect.arrayContaining([expect.objectContaining({ slug: 'MILK', own: true })]),
  })
  putBack()
})

test('the user is asked about the price before the chat puts a large file on chain', async () => {
  const confirm = vi.fn(async () => false)
  const putBack = usePhone({ dialogs: { confirm, tell: async () => {}, ask: async () => null } })
  const file = { bytes: new ArrayBuffer(2_000_000), mime: 'application/octet-stream', name: 'sealed', chain: true }
  const message = 'Your wallet pays about 200,040 sats to put this file on chain.'
  // Unlike the purchase of a server, a cancelled inscription does not throw: the operation still
  // returns, with the reason in `ordError`.
  expect(await op('upload', file)).toMatchObject({ ordError: 'You cancelled it, so nothing was paid.' })
  expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ message }))
  expect(facade.argsOf('wallet.inscribe')).toEqual([])
  putBack()
})

test('the house pays for a small meme and the wallet for a large one, and memes can be searched', async () => {
  const picture = (bytes: number) => btoa('x'.repeat(bytes))
  const meme = { contentType: 'image/png', title: 'Tea time', tags: 'Tea, #gm' }
  expect(await op('meme-add', { ...meme, base64: picture(10) })).toMatchObject({ by: 'house' })
  const inscribed = vi.fn(() => ({ txid: 'ab'.repeat(32), outpoint: `${'ab'.repeat(32)}_0`, rawTx: '' }))
  facade.set({ wallet: { inscribe: inscribed } })
  const ref = `ord://${'ab'.repeat(32)}_0`
  // Only `setTimeout` is faked and nothing moves it forward, so callbacks set with it from here on
  // do not run during the test.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  expect(await op('meme-add', { ...meme, base64: picture(262_145) })).toEqual({ ref, by: 'wallet' })
  // The defaults let a missing call reach the length check below, instead of failing while the
  // value is unpacked.
  const [[{ bytesBase64 = '' } = {}] = []] = inscribed.mock.calls as unknown as [{ bytesBase64: string }][]
  expect(fromBase64(bytesBase64)).toHaveLength(262_145)
  // `toMatchObject` also compares the lengths of arrays, so the search must find exactly one meme.
  // Its tags "Tea, #gm" were split, put in lower case and freed of "#".
  expect(await op('get', { path: '/memes?q=tea' })).toMatchObject({
    memes: [{ title: 'Tea time', tags: ['tea', 'gm'] }],
  })
})
