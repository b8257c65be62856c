/*
 * Plays whole visits to world rooms: players join a room of a test network through
 * `joinWorldRoom`, and the tests wait for the news that their actions bring to the others. `guest`
 * puts a wallet in place for the page, joins, and returns once the room has greeted the player.
 * From then on, `hears` takes news out of that guest's own record, so the order of the waits
 * matters. The tests share one network, so they either use rooms of their own or close their
 * guests, and some reach into the network's state to cut connections or shorten a round.
 */
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { shortenPauses } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { dropReaderSession } from '#people/reader/session.ts'
import { writeRecord } from '../../../network/neighbours.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person, personKey, walletOf } from '../../../test/person.ts'
import { cleanAvatarLook } from '../looks/avatar-look.ts'
import { saveOwnLook } from '../looks/own-look.ts'
import { joinWorldRoom } from './join-world-room.ts'
import type { WorldRoom, WorldRoomHandlers } from './world-room.ts'

let network: Network
// The hosts have to be set before the first guest joins. Bob gets a name record and Ann gets none,
// which is why a later test expects "$bob" for him but null for Ann's `byName`.
beforeAll(async () => {
  shortenPauses(0.01)
  network = await openNetwork()
  setHosts(network.hosts)
  network.apps.worlds.times.back = 300
  await writeRecord(network, personKey('bob'), { p: 'morvik-name', name: 'bob' })
})
afterAll(() => network.close())

/**
 * Maps each handler to the type of its first argument. Handlers are optional, so `-?` and
 * `NonNullable` take the `undefined` away; a second argument, such as the flag of `onTalking`, is
 * not kept.
 */
type News = { [Name in keyof WorldRoomHandlers]-?: Parameters<NonNullable<WorldRoomHandlers[Name]>>[0] }

interface Guest extends WorldRoom {
  /**
   * Waits for news of this kind that `fits`. News that came before this call also counts, but each piece of news is
   * returned only once.
   */
  hears<Name extends keyof News>(name: Name, fits?: (news: News[Name]) => boolean): Promise<News[Name]>
}

/** Brings somebody into a room. Without a name, they are a visitor. */
async function guest(room: string, name?: string): Promise<Guest> {
  // A visitor gets a wallet whose two entries are the same failure, so neither an address nor a
  // signature can be had from it.
  const locked = new Failure('locked', 'unlock first')
  fakeFacade({ wallet: name ? walletOf(network, person(name)) : { identityAddress: locked, signRecord: locked } })
  // Without this, the session of a guest who signed in earlier could still speak for the visitor.
  if (!name) dropReaderSession()
  announce('quenrix:signer')
  const heard: { name: string; news: unknown }[] = []
  const waiting = new Set<() => void>()
  // Any property that is read gives a function, so every kind of news is recorded under its
  // handler's name without a list of handlers here.
  const handlers = new Proxy<WorldRoomHandlers>(
    {},
    {
      get: (_, kind: string) => (news: unknown) => {
        heard.push({ name: kind, news })
        // The loop runs over a copy because `look` takes itself out of the set. If two waits fit
        // the same news, the one that began first gets it, and the other finds it gone.
        for (const look of [...waiting]) look()
      },
    },
  )
  const hears: Guest['hears'] = (kind, fits = () => true) =>
    new Promise((resolve) => {
      const look = () => {
        // Takes the oldest news that fits. Older news that doesn't fit stays in the record, and a
        // later call may still return it.
        const at = heard.findIndex((one) => one.name === kind && fits(one.news as never))
        if (at < 0) return
        waiting.delete(look)
        resolve(heard.splice(at, 1)[0]?.news as never)
      }
      // The order matters: if `look` ran first and found something, its `delete` would come too
      // early. The finished wait would then stay in the set and swallow later news that fits.
      waiting.add(look)
      look()
    })
  const joined = Object.assign(joinWorldRoom(room, handlers), { hears })
  // This uses up the first greeting, so a later wait for `onYou` means that the room has greeted
  // the player anew.
  await hears('onYou')
  return joined
}

const at = (x: number, more: object = {}) => ({ x, y: 0, z: 0, yaw: 0, anim: 'stand', ...more })

test('two people meet, see each other walk, talk and change their looks', async () => {
  const ann = await guest('oasis', 'ann')
  const bob = await guest('oasis', 'bob')
  expect([ann.me(), bob.me()]).toEqual([person('ann').address, person('bob').address])
  ann.move(at(1))
  bob.move(at(2, { anim: 'walk' }))
  // People stand in the middle for a moment, until they have reported their place.
  const [seen] = await ann.hears('onPeople', ([one]) => one?.x === 2)
  expect(seen).toMatchObject({ id: bob.me(), x: 2, anim: 'walk', fight: false, hp: 100, level: 0, look: null })
  // The text has 602 characters with its spaces, but 200 arrive. Null means that the line was
  // accepted; a refusal would be a text.
  expect(await bob.say(`  ${'hi '.repeat(200)}`)).toBeNull()
  const line = await ann.hears('onSay')
  expect([line.text.length, line.mine, (await bob.hears('onSay')).mine]).toEqual([200, false, true])
  saveOwnLook({ hat: 'santa' })
  const dressed = await ann.hears('onPeople', (all) => all[0]?.look != null)
  expect(dressed[0]?.look).toMatchObject({ ...cleanAvatarLook({ hat: 'santa' }) })
  // Takes the saved look back, so that it does not follow the players into later tests.
  saveOwnLook(null)
  bob.close()
  await ann.hears('onGone', (who) => who === person('bob').address)
  ann.close()
})

test('a visitor is seen, but cannot talk, fight, claim a prize or sit at a table', async () => {
  const eve = await guest('oasis')
  const ann = await guest('oasis', 'ann')
  eve.move(at(3))
  expect((await ann.hears('onPeople', ([one]) => one?.x === 3))[0]).toMatchObject({ name: null })
  expect(await eve.say('hello')).toBe('Sign in to talk; visitors are seen, not heard.')
  expect(await eve.talk(true)).toBe('Sign in to talk; visitors are seen, not heard.')
  // A refused action gives null, whereas talking and claiming give a reason in words.
  expect(await eve.act({ hand: 'fists', hits: [], fx: [] })).toBeNull()
  expect(await eve.claim('1')).toBe('Sign in to claim a prize.')
  expect(await eve.table({ do: 'leave' })).toEqual({ error: 'Open your wallet to sit at the table.' })
  eve.close()
  // The same claim was answered with a request to sign in while the connection was open. Once it
  // is closed, the missing connection is reported instead.
  expect(await eve.claim('1')).toBe('Finding the others…')
  ann.close()
})

test('a player who lost the connection comes back to the room, even if the reader has forgotten them', async () => {
  const ann = await guest('halls-1', 'ann')
  const bob = await guest('halls-1', 'bob')
  bob.move(at(5))
  await ann.hears('onPeople', ([one]) => one?.x === 5)
  // Only Bob's sessions are removed, so he has to sign in again after the cut, while Ann can
  // return with hers. `signed: true` below shows that he didn't come back as a visitor.
  const { sessions } = network.reader
  for (const [token, address] of sessions) if (address === bob.me()) sessions.delete(token)
  network.apps.worlds.cut()
  expect(await bob.hears('onTrouble', (words) => words !== null)).toBe('Finding the others again…')
  expect(await bob.hears('onYou')).toMatchObject({ id: person('bob').address, signed: true })
  expect(await bob.hears('onTrouble', (words) => words === null)).toBeNull()
  bob.move(at(5))
  await ann.hears('onYou')
  await ann.hears('onPeople', ([one]) => one?.x === 5)
  // Make the room think that Bob has left, as if his phone had slept. His connection stays open.
  const room = network.apps.worlds.rooms.get('halls-1')
  const member = room?.members.get(bob.me() ?? '')
  if (member) room?.leave(member)
  // The first report brings a new greeting from the room that had dropped him; the second one
  // gives his place after that greeting.
  bob.move(at(6))
  await bob.hears('onYou')
  bob.move(at(6))
  await ann.hears('onPeople', ([one]) => one?.x === 6)
  ann.close()
  bob.close()
})

test('the room judges hits, gives experience for a knockout, and lets the loser get up again', async () => {
  const ann = await guest('halls-2', 'ann')
  const bob = await guest('halls-2', 'bob')
  const hit = (w: string) => ann.act({ hand: w, hits: [{ to: bob.me() ?? '', w }], fx: [{ k: 'swing', w }] })
  ann.move(at(0, { fight: true, weapon: 'knife' }))
  bob.move(at(2))
  await ann.hears('onPeople', ([one]) => one?.x === 2)
  expect(await hit('knife')).toEqual([{ error: 'They are not fighting.' }])
  bob.move(at(2, { fight: true }))
  await ann.hears('onPeople', ([one]) => one?.fight === true && one.name === '$bob')
  expect(await hit('laser')).toEqual([{ error: 'That weapon is not yours yet.' }])
  // Bob starts with 100 points: seven blows take 98, and the eighth takes the last 2. The answer
  // is still 14 for that blow, not 2.
  for (let blow = 0; blow < 8; blow++) expect(await hit('knife')).toEqual([{ harm: 14 }])
  expect((await bob.hears('onFx')).k).toBe('swing')
  expect(await bob.hears('onHurt', ({ down }) => down)).toMatchObject({ hp: 0, w: 'knife', by: ann.me() })
  expect(await ann.hears('onHurt', ({ down }) => down)).toMatchObject({ byName: null, toName: '$bob' })
  expect(await ann.hears('onRank', ({ xp }) => xp >= 49)).toMatchObject({ name: 'Bronze I', next: 50 })
  expect(await ann.hears('onSelf')).toMatchObject({ kos: 1 })
  // `downs` stays at 1 after he is back on his feet with full health, so getting up doesn't wipe
  // the count.
  expect(await bob.hears('onSelf', ({ hp }) => hp === 100)).toMatchObject({ down: false, downs: 1 })
  const boards = await (await fetch(`${network.hosts.reader}/api/world/leaders?by=kills`)).json()
  expect(boards.people).toMatchObject([{ addr: ann.me(), rank: 1, kills: 1 }])
  ann.close()
  bob.close()
})

test('a prize is shown to players who are near, and belongs to the first who claims it', async () => {
  // The prize lies at x = 40. From 20 Ann is told about it but can't claim it; from 39 she can.
  // The odd picture path must be dropped without losing the prize itself.
  network.apps.worlds.hunt.hide({ place: 'halls-3', x: 40, y: 0, z: 0, clue: 'far', picture: '../../evil' })
  const ann = await guest('halls-3', 'ann')
  ann.move(at(20))
  const { id, picture } = await ann.hears('onPrize').catch(() => ({ id: '', picture: '' }))
  expect(picture).toBeUndefined()
  expect(await ann.claim(id)).toBe('You are not close enough.')
  ann.move(at(39))
  expect(await ann.claim(id)).toBeNull()
  expect(await ann.hears('onFound')).toMatchObject({ by: ann.me(), clue: 'far' })
  await ann.hears('onPrized')
  expect(await ann.claim(id)).toContain('first')
  ann.close()
})

test('the arena plays a round with the players who are there, and puts the result on chain', async () => {
  const { worlds } = network.apps
  // With no countdown, the round starts without a wait, and the long results phase keeps its
  // outcome on show while the test reads it. The company of 2 and Ann make the 3 players expected
  // below.
  Object.assign(worlds.times, { countdown: 0, round: 1500, results: 60_000 })
  worlds.company = 2
  const ann = await guest('arena', 'ann')
  ann.move(at(0, { fight: true }))
  const live = await ann.hears('onArena', ({ phase, you }) => phase === 'live' && you.in)
  expect([live.players, live.ring.length, live.you.spawn?.yaw]).toEqual([3, 4, expect.any(Number)])
  // Ten seconds later, the ring has closed, and knocks everybody out.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 })
  // Only `Date` is faked, so real timers go on running and the room can notice by itself that the
  // time is up.
  const over = await ann.hears('onArena', ({ phase }) => phase === 'over')
  expect(over.top.map(({ place }) => place)).toEqual([1, 2, 3])
  expect((await ann.hears('onTournament', ({ you }) => you !== null)).top).toHaveLength(3)
  // The result counts as being on chain once a block holds it, so the test mines one and waits for
  // news that carries the height of that block.
  network.main.mine()
  await ann.hears('onTournament', ({ block }) => block === network.main.tip.height)
  const chain = await (await fetch(`${network.hosts.reader}/api/world/chain/${ann.me()}`)).json()
  expect(network.main.tx(chain.standing.txid)).toBeTruthy()
  // The clock and the company are shared with whatever runs next, so both are put back.
  vi.useRealTimers()
  worlds.company = 0
  ann.close()
})
