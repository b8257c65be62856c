/*
 * Plays the maze's client code against a whole network opened in this process, with the reader
 * answering. Each test opens one or more devices, acts as a player through a stubbed wallet, and
 * then looks at the chain, the reader's state or a second device. The network is shared by the
 * whole file, so records, skulls and walkers pile up from test to test, and some checks rely on
 * that order. Much of the work goes on in the background, which is why many expectations wait and
 * retry.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { setHosts } from '#common/hosts.ts'
import { jsonPost, readerAnswer } from '#reader/answer.ts'
import { mazeOf } from '../../../../src/apps/maze/layout/build.ts'
import { roomCentre } from '../../../../src/apps/maze/layout/ground/grid.ts'
import { someDistricts } from '../../../../src/apps/maze/layout/layout.testing.ts'
import { SkullsAround } from '../../../../src/apps/maze/others/skulls.ts'
import { Walkers } from '../../../../src/apps/maze/others/walkers.ts'
import { Gallery } from '../../../../src/apps/maze/others/walls/gallery.ts'
import { readBoard } from '../../../../src/apps/maze/runs/board.ts'
import { ChainSaves } from '../../../../src/apps/maze/runs/chain-saves.ts'
import { Keeping } from '../../../../src/apps/maze/runs/keeping.ts'
import { deathAt, Reports } from '../../../../src/apps/maze/runs/reports.ts'
import { loadRun, type Shelf } from '../../../../src/apps/maze/runs/storage.ts'
import { Treasures } from '../../../../src/apps/maze/runs/treasures.ts'
import { testWorld } from '../../../../src/apps/maze/world.testing.ts'
import { neighbourKey } from '../../../neighbours.ts'
import { type Network, openNetwork } from '../../../open.ts'
import { genuineRecords } from '../records/index.ts'

/**
 * One layout for all tests, so that a room's height means the same place on each device.
 */
const maze = mazeOf(someDistricts(60))
let network: Network
// The hosts have to be set before any test runs, since the client code finds the reader through
// them.
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

/**
 * Makes the stubbed wallet sign with the named player's key, replacing whoever spoke before. The
 * record is spread last, so a p or t of its own wins over the defaults here.
 */
function speakAs(name: string) {
  const key = neighbourKey(name)
  const sign = (record: object) =>
    signRecord(signerOf(key), { p: 'maze-run', t: Math.floor(Date.now() / 1000), ...record })
  const identityAddress = async () => ({ address: addressOf(publicKeyOf(key)) })
  vi.stubGlobal('window', { quenrix: { wallet: { signRecord: sign, signMazeRun: sign, identityAddress } } })
}
// Each test starts as Mira unless it says otherwise. The function that is returned runs after the
// test and removes the stub.
beforeEach(() => {
  speakAs('Mira')
  return () => vi.unstubAllGlobals()
})

/** Opens the maze on a device. The same storage means the same device. */
function open(stored = new Map<string, string>()) {
  // Behaves like the browser's storage: a missing key gives null, not undefined.
  const shelf: Shelf = { getItem: (key) => stored.get(key) ?? null, setItem: (key, text) => void stored.set(key, text) }
  const world = testWorld(maze)
  // The stored run goes into the world before anything that keeps or sends it is made.
  world.kept.run = loadRun(shelf)
  const keeping = new Keeping(world, shelf, true, () => {})
  // A save that is heard from the chain goes to Keeping, which takes it over into the world and
  // the storage.
  const chain = new ChainSaves(keeping, world.kept, shelf, (save) => keeping.takeOver(save))
  // Steps one second at a time, as saving depends on the time that passes.
  const play = (seconds: number) => {
    for (let at = 0; at < seconds; at++) keeping.step(1)
  }
  return { world, shelf, stored, keeping, chain, play }
}
/**
 * Turns a room's grid place into world coordinates: the grid's 200 is the world's 0, and a cell is
 * 10 wide. A room at ox 205, oy 198 lies at x 50, z -20.
 */
const room = (height: number) => {
  const { ox = 0, oy = 0 } = maze.rooms.get(height) ?? {}
  return { x: (ox - 200) * 10, z: (oy - 200) * 10 }
}
/**
 * Saves of all players, in the order of the chain; tests look at the end of the list, since
 * earlier tests leave theirs behind.
 */
const saves = () => genuineRecords(network.main, 'morvik-assert').filter(({ record }) => record.type === 'maze-save')

test('a run continues on another device, even if the reader is slow, and a new run never overwrites it', async () => {
  const phone = open()
  Object.assign(phone.world.player, room(40))
  phone.world.kept.carry.weapons = ['fists', 'axe']
  phone.play(4)
  await phone.chain.write()

  const tablet = open()
  // Deliberately not awaited: the tablet has to play and save while the answer is still on its
  // way.
  const heard = tablet.chain.hear()
  // In the meantime, the player goes on, and the device saves several times.
  tablet.play(10)
  // Proves that the tablet has stored a new run of its own by now, so there really is something
  // that could win over the phone's.
  expect(tablet.shelf.getItem('maze.run')).not.toBeNull()
  const left = tablet.chain.write()
  await Promise.all([heard, left])
  expect(tablet.world.player).toMatchObject(room(40))
  expect(tablet.world.kept.carry.weapons).toEqual(['fists', 'axe'])
  // Opening the same storage again shows that the run from the chain was also stored, not just
  // held in memory.
  expect(open(tablet.stored).world.player).toMatchObject(room(40))

  const [first, second] = saves().slice(-2)
  // The phone's save has no parent, as Mira had none before. The tablet's names it, although its
  // write began before the hearing had ended.
  expect([first?.record.parent, second?.record.parent]).toEqual([undefined, first?.txid])
  expect(second?.record.payload).toMatchObject({ v: 1, run: { district: 40 } })
})

test('the save of another identity does not build on the one before', async () => {
  const phone = open()
  // The phone learns of Mira's save from the test above. After the switch to Okta, that save must
  // not become the parent of hers.
  await phone.chain.hear()
  speakAs('Okta')
  await phone.chain.write()
  expect(saves().at(-1)?.record.parent).toBeUndefined()
})

test('two mazes that are open on a new device both continue the run from the chain', async () => {
  speakAs('Ada')
  const phone = open()
  Object.assign(phone.world.player, room(12))
  phone.play(3)
  await phone.chain.write()

  const one = open()
  // Shares its storage with the first one, like two tabs in one browser.
  const other = open(one.stored)
  const heard = [one.chain.hear(), other.chain.hear()]
  other.play(4)
  await Promise.all(heard)
  // Both save again at the end: whichever writes last, the storage must hold the run from the
  // chain.
  one.keeping.save()
  other.keeping.save()
  expect([one.world.player, other.world.player]).toMatchObject([room(12), room(12)])
  expect(open(one.stored).world.player).toMatchObject(room(12))
})

test('a death is on the leaderboard, and players who pass the skull can read its last words', async () => {
  const { world } = open()
  const ninth = maze.rooms.get(9)
  if (!ninth) throw new Error('There is no such room.')
  const { x, z } = roomCentre(ninth)
  // Three beside the room's centre, which the reader has to receive as dx 3, dz 0.
  Object.assign(world.player, { x: x + 3, z })
  Object.assign(world.kept.run, { furthest: 31, district: 9, kills: 4 })
  await new Reports(world).tellEnd(deathAt(world, 'One more door.'))
  expect(network.apps.land.skulls.at(-1)).toMatchObject({ district: 9, dx: 3, dz: 0, message: 'One more door.' })
  expect((await readBoard()).current).toMatchObject([{ furthest: 31, kills: 4 }])

  const { world: later } = open()
  const skulls = new SkullsAround(later)
  // The skulls come over the network. The later player still stands at the start, so none is near
  // at first.
  await vi.waitFor(() => expect(later.skulls.get(9)).toHaveLength(1))
  skulls.step()
  expect(skulls.near).toBeNull()
  // The skull lies at x + 3, z, so the player is now 3 and 4 away along the axes, a distance of 5.
  Object.assign(later.player, { x: x + 6, z: z + 4 })
  skulls.step()
  expect(skulls.near).toMatchObject({ message: 'One more door.', furthest: 31 })
})

test('players see who else walks in the maze, but no more than forty', async () => {
  speakAs('Ada')
  // Each Walkers is made while its own player holds the wallet; from then on the stub is Okta's
  // for both.
  const ada = new Walkers(open().world, true)
  speakAs('Okta')
  const okta = new Walkers(open().world, true)
  // Telling is repeated with each try, because one can only see the other after both have
  // reported.
  await vi.waitFor(() => {
    ada.tell(2)
    okta.tell(2)
    expect([ada.count, okta.count]).toEqual([1, 1])
  })
  expect(ada.seenFromAbove()).toMatchObject([{ isMoving: false }])
  // Anybody can claim to be a crowd.
  const crowd = Array.from({ length: 60 }, (_, at) => ({
    addr: `1Crowd${at}`,
    x: at,
    z: 0,
    yaw: 0,
    name: null,
    pfp: null,
  }))
  // Posted straight to the reader, which passes on all sixty. The limit of forty is therefore the
  // client's own.
  await Promise.all(crowd.map((one) => readerAnswer('/api/presence/maze', jsonPost(one))))
  await vi.waitFor(() => {
    ada.tell(2)
    expect(ada.count).toBe(40)
  })
})

test('texts from the first parcels only hang on free walls', async () => {
  const { world } = open()
  // Spots are compared as text, since equal spots may be different objects.
  const free = (height: number) => {
    const hall = maze.rooms.get(height)
    return hall ? maze.wallsLeft(hall).map((spot) => JSON.stringify(spot)) : []
  }
  const first = Array.from({ length: 16 }, (_, height) => height)
  // Blocks 0 to 15 must exist, one for each room in sight.
  while (network.main.tip.height < 16) network.main.mine()
  new Gallery(Object.assign(world, { inSight: new Set(first) })).step()
  await vi.waitFor(() => expect(world.hangings.size).toBe(16))
  const hung = (height: number) => (world.hangings.get(height) ?? []).map(({ spot }) => JSON.stringify(spot))
  // Each room's first text hangs on its first free wall; a room with neither gives two empty
  // strings and passes. Filtering the heights makes a failure show which rooms are wrong.
  await vi.waitFor(() =>
    expect(first.filter((height) => (hung(height)[0] ?? '') === (free(height)[0] ?? ''))).toEqual(first),
  )
})

test('a treasure is claimed again until the reader says yes or no', async () => {
  const { world, shelf } = open()
  const treasures = new Treasures(world, shelf)
  const found = { district: 21, egg: 'egg-coin' }
  // After a claim without a clear answer, the treasure must still be waiting in the storage, and
  // only once.
  const claimInVain = async () => {
    await treasures.claim(found)
    expect(JSON.parse(shelf.getItem('maze.treasurePending') ?? '')).toEqual([found])
  }
  network.apps.maze.isBusy = true
  await claimInVain()
  network.apps.maze.isBusy = false
  // Too many questions, a gateway that refuses, and the login page of a Wi-Fi network.
  for (const status of [429, 403, 200]) {
    network.fault('reader', { refuse: { status, text: '<p>Log in</p>' }, only: 'maze/treasure' })
    await claimInVain()
  }
  network.fault('reader', null)
  // No new claim is made here: the passing of time alone sends the waiting one again.
  treasures.step(9)
  await vi.waitFor(() => expect(shelf.getItem('maze.treasurePending')).toBe('[]'))
  await treasures.claim(found)
  // Four claims in vain leave a single message, so a player is not told again with each retry. The
  // last line answers the second claim, which the reader refuses for good.
  expect(world.said).toEqual([
    'The Treasure Room is closed for a moment.',
    expect.stringContaining('Treasure! The Old Coin, 1 of 21 from this alcove, is on its way'),
    'You have that one already.',
  ])
})
