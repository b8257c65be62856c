/*
 * Plays conversations between Ann, Bob and Cyd over a local test network. Checks that sealed
 * messages stay closed to people without the key, and that lost answers and broken connections
 * neither repeat nor drop a message. Each person has a profile, and `as` runs a callback with that
 * profile's chat functions. The network and the profiles are made once and shared, so what one
 * test says is still there in the next. Tests therefore count differences or pick out their own
 * entries, and undo their faults, clocks and listeners.
 */
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { announce } from '#common/events.ts'
import type { ChatRoom } from '#common/types/chat.ts'
import { enlivenChat } from '../../../network/life/talkers.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { person } from '../../../test/person.ts'
import { type Profile, profileOf } from '../../../test/profiles.ts'

/**
 * The imports run only when this is called, and profileOf gets it for each person. All exports
 * land in one flat object, so if two modules exported the same name, the later one would win.
 */
const load = async () => ({
  ...(await import('#common/request.ts')),
  ...(await import('./live.ts')),
  ...(await import('./rooms.ts')),
  ...(await import('./sealed/handing.ts')),
  ...(await import('./sealed/members.ts')),
  ...(await import('./sealed/room-keys.ts')),
  ...(await import('./sealed/send.ts')),
  ...(await import('./sealed/words.ts')),
  ...(await import('./gateway/varnok-op.ts')),
  ...(await import('./kept/pages.ts')),
  ...(await import('./kept/store.ts')),
})
type Chat = Awaited<ReturnType<typeof load>>

let network: Network
const people = { ann: person('ann'), bob: person('bob'), cyd: person('cyd') }
let ann: Profile<Chat>
let bob: Profile<Chat>
let cyd: Profile<Chat>

beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  // These numbers let people be found by number: `dmRoom('#12')` further down means Bob.
  network.numbers.set(people.ann.address, [11]).set(people.bob.address, [12]).set(people.cyd.address, [13])
  ann = await profileOf(network, people.ann, load)
  bob = await profileOf(network, people.bob, load)
  cyd = await profileOf(network, people.cyd, load)
  // Everybody signs in once, so that the network knows their keys.
  for (const who of [ann, bob, cyd]) await op(who, 'hello', {})
}, 60_000)
afterAll(() => network.close())

const noStream = { live: () => {} }
const op = (who: Profile<Chat>, name: string, args: Record<string, unknown>) =>
  who.as(async ({ varnokOp }) => (await varnokOp(name, args, noStream)).value)

/** The texts that a person can read in a room; null for messages that they can't open. */
const read = (who: Profile<Chat>, room: string) =>
  who.as(async ({ readPage, wordsOf }) => {
    const { messages } = await readPage(room)
    return Promise.all(messages.map((message) => wordsOf(message)))
  })
const say = (who: Profile<Chat>, room: ChatRoom, text: string) => who.as(({ sendSealed }) => sendSealed(room, text))

test('in a sealed group, somebody who joins by a link can read everything, and somebody who is removed nothing new', async () => {
  const made = await ann.as(({ makeGroup }) => makeGroup('Tea', [people.bob.address]))
  const group: ChatRoom = { ...made, kind: 'board', group: true }
  // Ann and Bob are the only members so far, which fits two keys handed out and nobody waiting.
  expect(await ann.as(({ sealServer }) => sealServer(made.slug, people.ann.address))).toEqual({
    sealed: 1,
    handed: 2,
    waiting: 0,
  })
  await say(ann, group, 'the kettle is on')
  await say(bob, group, 'on my way')

  const link = await ann.as(({ inviteLink }) => inviteLink(made.slug))
  await expect(read(cyd, made.room)).rejects.toThrow('not your conversation')
  await op(cyd, 'join', { slug: made.slug, code: link.split('/').at(-1) })
  // Cyd may fetch the messages now but has no key, so each one reads as null. A member who holds
  // the key has to hand it over, and Bob's device does so for one person.
  expect(await read(cyd, made.room)).toEqual([null, null])
  expect(await bob.as(({ handMissing }) => handMissing(made.room))).toBe(1)
  // Cyd's device looked for the room's keys before Bob handed one over. Forgetting them makes the
  // next read look again.
  await cyd.as(({ forgetKeys }) => forgetKeys(made.room))
  expect(await read(cyd, made.room)).toEqual(['the kettle is on', 'on my way'])
  await say(cyd, group, 'is there cake')

  // Cyd is removed, and the others get a new key. The chat's own site does it in the same way.
  const settings = { p: 'morvik-board-settings', slug: made.slug, private: '', add: '', remove: people.cyd.address }
  await op(ann, 'signed', { path: `/boards/${made.slug}/settings`, obj: settings })
  const { handKeys } = await import('#chain/seals/rooms.ts')
  // Cyd is left out here, so the new envelopes are made for Ann and Bob alone. The 2 given to
  // handKeys is the same epoch that the signed record names.
  const others = [people.ann, people.bob].map(({ address, pub }) => ({ addr: address, pub }))
  const { e, envelopes } = await handKeys(others, made.room, 2, crypto.getRandomValues(new Uint8Array(32)))
  const keys = {
    p: 'varnok-keys',
    slug: made.slug,
    channel: 'general',
    epoch: '2',
    e,
    envelopes: JSON.stringify(envelopes),
  }
  await op(ann, 'signed', { path: '/varnok/keys', obj: keys })

  // Bob still has the old key. After a minute, his device asks for a newer one before it encrypts.
  const realNow = Date.now
  // Adds 61 seconds to the running clock and does not freeze it, so time still passes while Bob
  // sends.
  vi.spyOn(Date, 'now').mockImplementation(() => realNow() + 61_000)
  await say(bob, group, 'she is gone')
  vi.restoreAllMocks()
  expect(await read(ann, made.room)).toEqual(['the kettle is on', 'on my way', 'is there cake', 'she is gone'])
  await expect(read(cyd, made.room)).rejects.toThrow('not your conversation')
  // The network no longer gives Cyd the room, so the newest message is taken straight from its
  // store. Even with the encrypted message in hand, Cyd's old key must not open it. If there were
  // no message, `last &&` would give undefined and the check would fail.
  const last = network.reader.chat.messages.at(-1)
  expect(last && (await cyd.as(({ wordsOf }) => wordsOf(last)))).toBeNull()

  // Neither the network nor the devices have stored a readable word of the conversation.
  const books = JSON.stringify([
    network.reader.chat.messages,
    [...network.reader.chat.boxes],
    network.reader.chat.envelopes,
  ])
  const devices = await Promise.all(
    [ann, bob, cyd].map((who) =>
      who.as(async ({ flushKeptPages, keptStore }) => {
        // Writes out pages that are still waiting, so that the search below covers them too.
        await flushKeptPages()
        const store = keptStore()
        return Promise.all((await store.all()).map(({ k }) => store.get(k)))
      }),
    ),
  )
  // If the devices had stored nothing, the searches below would pass without having tested
  // anything.
  expect(devices.flat().length).toBeGreaterThan(3)
  const everything = books + JSON.stringify(devices) + JSON.stringify(Object.entries(localStorage))
  // Look for whole words: random letters in an encrypted text may spell a short one.
  expect(everything).not.toMatch(/\b(kettle|cake|gone)\b/)
  // Only the devices are searched for the room's name. The network's own messages carry it in
  // `room`.
  expect(JSON.stringify(devices)).not.toContain(made.room)
})

test('a chat message whose answer was lost can be sent again, and appears once', async () => {
  const { room, otherPub } = await ann.as(({ dmRoom }) => dmRoom('#12'))
  // Each key is the room itself. It picks the path whose answers get lost, and the messages to
  // count.
  const ways = {
    global: (attempt: object) => ann.as(({ sendToRoom }) => sendToRoom('global', 'tea?', false, false, attempt)),
    [room]: (attempt: object) => ann.as(({ sendSealed }) => sendSealed({ room, otherPub }, 'tea?', { attempt })),
  }
  for (const [place, send] of Object.entries(ways)) {
    const said = () => network.reader.chat.messages.filter((message) => message.room === place).length
    const before = said()
    // Both sends get this same object, which ties the second to the first.
    const attempt = {}
    // Both hosts have to lose the answer, or the send could still succeed through the other one.
    // The message itself arrives; only the reply is lost.
    for (const host of ['reader', 'fallback-reader'])
      network.fault(host, { loseAnswer: true, only: `/api/chat/${encodeURIComponent(place)}` })
    await expect(send(attempt)).rejects.toThrow()
    for (const host of ['reader', 'fallback-reader']) network.fault(host, null)
    // The clock moves on five seconds, so a retry that stamped its message anew would differ from
    // the first and could appear as a second message.
    const later = Date.now() + 5_000
    vi.spyOn(Date, 'now').mockReturnValue(later)
    await send(attempt)
    vi.restoreAllMocks()
    expect(said() - before).toBe(1)
  }
})

test('a group whose answer was lost is made once', async () => {
  const make = (attempt: object) => ann.as(({ makeGroup }) => makeGroup('Cocoa', [people.bob.address], attempt))
  const attempt = {}
  for (const host of ['reader', 'fallback-reader']) network.fault(host, { loseAnswer: true, only: '/varnok/groups' })
  await expect(make(attempt)).rejects.toThrow()
  for (const host of ['reader', 'fallback-reader']) network.fault(host, null)
  const later = Date.now() + 5_000
  vi.spyOn(Date, 'now').mockReturnValue(later)
  await make(attempt)
  vi.restoreAllMocks()
  // Counted by name, since the network also holds the group from an earlier test.
  expect([...network.reader.chat.servers.values()].filter(({ name }) => name === 'Cocoa').length).toBe(1)
})

test.each(['next', 'newest'])('after a lost connection, messages arrive once, in order: %s first', async (which) => {
  // Some readers answer `after` with the newest messages, and not with the next ones.
  const putBack = bob.as(({ useRequest }) =>
    useRequest(async (url, init) => {
      // For 'next' the condition is false, so `asked` is '' and the request goes out unchanged.
      // For 'newest', a request with `after=57&` is sent without that part, and messages up to id
      // 57 are then taken out of the answer.
      const [asked = '', after] = (which === 'newest' && /after=(\d+)&/.exec(url)) || []
      const answer = await fetch(url.replace(asked, ''), init)
      if (!after) return answer
      const { messages } = (await answer.json()) as { messages: { id: number }[] }
      return Response.json({ messages: messages.filter(({ id }) => id > Number(after)) })
    }),
  )
  const heard: unknown[] = []
  // The last id that Bob has heard in each room. The handler moves it on with each message, and
  // listenToChat gets the map through its second callback, so it can tell where to go on after a
  // break.
  const seen = new Map<string, number>()
  const first = await ann.as(({ sendToRoom }) => sendToRoom('global', 'one'))
  seen.set('global', first?.id ?? 0)
  const stop = bob.as(({ listenToChat }) =>
    listenToChat(
      ({ room, msg }) => {
        const { id, body } = msg as { id: number; body: string }
        heard.push(body)
        seen.set(String(room), id)
      },
      () => seen,
    ),
  )
  const speak = (text: string) => ann.as(({ sendToRoom }) => sendToRoom('global', text))
  await vi.waitFor(() => expect(network.reader.chat.lines.size).toBe(1), 10_000)
  await speak('two')
  await vi.waitFor(() => expect(heard).toEqual(['two']), 10_000)

  // Set before the cut, so that the first attempt to reconnect is refused and the device has to
  // try once more.
  network.fault('reader', { only: '/api/chat/stream', refuse: { status: 403 }, times: 1 })
  network.reader.chat.cutStreams()
  await vi.waitFor(() => expect(network.reader.chat.lines.size).toBe(0))
  // So much was said that the device reads it in several batches.
  const { messages } = network.reader.chat
  const [before] = messages.slice(-1)
  if (!before) throw new Error('nothing was said')
  const earlier = Array.from({ length: 1_150 }, (_, at) => `earlier ${at}`)
  // The ids follow the newest message without a gap: after id 10, the copies get 11 to 1,160. Each
  // has its own `mid`, so none passes for a repeat of another.
  messages.push(...earlier.map((body, at) => ({ ...before, id: before.id + 1 + at, mid: `earlier${at}`, body })))
  const spoken = Array.from({ length: 130 }, (_, at) => `missed ${at}`)
  for (const text of spoken) await speak(text)
  const missed = [...earlier, ...spoken]
  // By now 1 + 1,150 + 130 = 1,281 messages are due. Going on at 1,200 lets 'three' be spoken
  // while the last ones may still be coming, and it must not overtake them.
  await vi.waitFor(() => expect(heard.length).toBeGreaterThanOrEqual(1_200), 15_000)
  await speak('three')
  await vi.waitFor(() => expect(heard.at(-1)).toBe('three'), 10_000)
  expect(heard).toEqual(['two', ...missed, 'three'])
  stop()
  // The next test waits for exactly one open line, so Bob's has to be gone first.
  await vi.waitFor(() => expect(network.reader.chat.lines.size).toBe(0), 10_000)
  putBack()
})

test('messages arrive again when the user comes back to a phone that ended the connection without a word', async () => {
  const { lines } = network.reader.chat
  const first = await ann.as(({ sendToRoom }) => sendToRoom('global', 'before'))
  const heard: unknown[] = []
  const stop = bob.as(({ listenToChat }) =>
    listenToChat(
      ({ msg }) => heard.push((msg as { body: string }).body),
      () => new Map([['global', first?.id ?? 0]]),
    ),
  )
  await vi.waitFor(() => expect(lines.size).toBe(1), 10_000)
  // Takes the line off the network's list without cutting the stream as cutStreams does, so Bob's
  // device is not told.
  lines.clear()
  await ann.as(({ sendToRoom }) => sendToRoom('global', 'meanwhile'))
  // Plays the user's return to the app, which has to make the device fetch what it missed.
  announce('quenrix:front', true)
  await vi.waitFor(() => expect(heard).toEqual(['meanwhile']), 10_000)
  stop()
})

test('the people of the local network answer a sealed message with a sealed one', async () => {
  const { lines } = network.reader.chat
  // Remembers the lines that were open before, so that the cleanup removes only those added since.
  const others = new Set(lines.keys())
  await enlivenChat(network, 0)
  await ann.as(async ({ dmRoom, sendSealed, readPage, wordsOf }) => {
    const { room, otherPub } = await dmRoom('#1207')
    await sendSealed({ room, otherPub }, 'are you there')
    await vi.waitFor(async () => {
      const { messages } = await readPage(room)
      const words = await Promise.all(messages.map((message) => wordsOf(message, otherPub)))
      // The answer quotes the question, which shows that the other side could open the sealed
      // message.
      expect(words).toEqual(['are you there', expect.stringMatching(/^“are you there” /)])
    }, 10_000)
  })
  // Disconnect these people, so that they don't take part in other tests.
  for (const line of lines.keys()) if (!others.has(line)) lines.delete(line)
})
