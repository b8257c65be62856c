/*
 * Fights small battles on a square field and checks how they end, along with the whole-number
 * helpers and the saved form of commands. `field` builds the plot, `RaidBattle` numbers the
 * buildings, then the garrisons, then the raiders, and `steps` runs the clock. The expected ids
 * rest on that numbering: with one building and no garrison, the first raider is 2.
 */
import { expect, test } from 'vitest'
import { RaidBattle } from './battle.ts'
import { type BattleField, type BattleSite, DEFENDERS, RAIDERS } from './field.ts'
import { eraScaled, hitDamage, isqrt } from './measures.ts'
import { decodeRaidCommands, encodeRaidCommands } from './orders.ts'

const SIDE = 24
const seat: BattleSite = { id: 1, kind: 'seat', x: 10, y: 10, garrison: null, shoots: null }

/** A field of open ground with these buildings. A "#" in `rows` is rock. */
function field(buildings: BattleSite[], rows: string[] = []): BattleField {
  const ground = new Uint8Array(SIDE * SIDE)
  // Tiles that no row reaches stay 0, which is open ground, so a test lists only the rows down to
  // its last rock.
  for (const [y, row] of rows.entries())
    for (const [x, sign] of [...row].entries()) ground[y * SIDE + x] = +(sign === '#')
  const edge = Array.from({ length: SIDE }, (_, at) => at)
  return { parcel: '1.0', w: SIDE, h: SIDE, ground, buildings, entries: { n: edge, s: edge, e: edge, w: edge }, era: 0 }
}

/**
 * Asking for too many steps does no harm, because `step` returns at once when there is a result.
 */
const steps = (battle: RaidBattle, most = 1_800) => {
  for (let n = 0; n < most; n++) battle.step()
  return battle
}

test('a battle counts in whole numbers, and every hit does some damage', () => {
  // The root is rounded down: 2 ** 52 - 1 lies just below the square of 2 ** 26, so rounding to
  // the nearest would give 2 ** 26.
  expect([isqrt(0), isqrt(15), isqrt(16), isqrt(2 ** 52 - 1)]).toEqual([0, 3, 4, 2 ** 26 - 1])
  expect([hitDamage(3, 8), eraScaled(7, 1), eraScaled(7, 9)]).toEqual([1, 10, 21])
})

test('the hash of an empty battle never changes', () => {
  const empty = new RaidBattle(field([]), {})
  empty.step()
  // Without a seat its hp counts as 0, so the raiders win even with no troops. Only the step
  // count, 1, goes into this hash, which pins down the mixing itself.
  expect(empty.result).toMatchObject({ winner: 'raider', ticks: 1, hash: 'eb741d64' })
})

test.each([
  [[seat], {}, 'defender', 1],
  [[], { militia: 1 }, 'raider', 1],
] as const)('%j against %j: the %s wins at step %i', (buildings, army, winner, ticks) => {
  expect(steps(new RaidBattle(field([...buildings]), army), 5).result).toMatchObject({ winner, ticks })
})

test('at most 200 troops march, militia before archers before brutes', () => {
  const battle = new RaidBattle(field([seat]), { militia: 150, archer: 100, brute: 50 })
  expect(battle.army).toEqual({ militia: 150, archer: 50 })
  expect(battle.units.filter(({ team }) => team === RAIDERS)).toHaveLength(200)
})

test('only as many of a garrison fight as there is room for around its building', () => {
  const garrison = { militia: 30, archer: 0, brute: 0 }
  const battle = new RaidBattle(field([{ ...seat, garrison, ring: 1 }]), { militia: 1 })
  const posted = battle.units.filter(({ team }) => team === DEFENDERS)
  // The seat has id 1, so the 20 defenders take 2 to 21 and the raider 22. The x is the middle of
  // tile 9, just west of the seat.
  expect([posted.length, posted[0]?.id, posted[0]?.x]).toEqual([20, 2, 9 * 256 + 128])
  expect(battle.units.at(-1)).toMatchObject({ id: 22, team: RAIDERS, face: 2 })
})

test('troops find their way around a wall, and bring the town hall down', () => {
  // The rock leaves only the four easternmost columns open between the south edge and the seat.
  const wall = ['', '', '', '', '', '', '', '', '', '', '', '', '', '', '', '', '####################....']
  const battle = steps(new RaidBattle(field([seat], wall), { brute: 20 }, 's', 'walk'))
  expect(battle.result).toMatchObject({ winner: 'raider', raidersLeft: 20, seatHp: 0 })
  expect(battle.result?.ticks).toBeLessThan(1_000)
})

test('wrong commands of a battle are refused, and replaying the saved ones gives the same battle', () => {
  const battle = steps(new RaidBattle(field([seat]), { militia: 5 }, 's', ''), 25)
  // The five militia have ids 2 to 6. Unsorted and repeated ids come out as runs of first id and
  // length: 2, 3, 4 and 6 become [2, 3] and [6, 1].
  const ids = [6, 4, 4, 3, 2]
  expect(battle.command({ k: 'amove', ids, x: 1e9, y: -4, t: 10 })).toBe(true)
  expect(battle.command({ k: 'attack', ids, target: 1, t: 60 })).toBe(true)
  expect(battle.command({ k: 'stop', ids, t: 30 })).toBe(true)
  for (const wrong of [
    { k: 'jump', ids },
    { k: 'attack', ids, target: 0 },
    { k: 'stop', ids: [0, -1, 'x', 1e6] },
  ])
    expect(battle.command(wrong)).toBe(false)
  const runs = [
    [2, 3],
    [6, 1],
  ]
  const written = encodeRaidCommands(battle.log)
  // Step 10 is over, so the first command moves to 25, and its place is clamped to the field. The
  // log keeps the order of giving, though step 30 is carried out before 60.
  expect(written).toEqual([
    [25, 'a', SIDE * 256 - 1, 0, runs],
    [60, 'A', 1, runs],
    [30, 's', runs],
  ])
  const again = new RaidBattle(field([seat]), { militia: 5 }, 's', '')
  // All commands are given before the first step; the queue holds each until its step comes.
  for (const command of decodeRaidCommands(JSON.parse(JSON.stringify(written)))) again.command(command)
  expect(again.log).toEqual(battle.log)
  expect(steps(again).result).toEqual(steps(battle).result)
})

test('a command of a filed raid never names more than 200 troops', () => {
  const run = [1, 1_000]
  const list = [
    [0, 's', Array(10_000).fill(run)],
    [0, 'x', [run]],
    5,
    [
      0,
      's',
      [
        [0, 3],
        [4, 1_001],
      ],
    ],
  ]
  expect(decodeRaidCommands(list).map(({ ids }) => [...ids].length)).toEqual([200, 0])
})

test('two troops on the same spot move apart', () => {
  const battle = new RaidBattle(field([{ ...seat, x: 0, y: 0 }]), { archer: 2 }, 's')
  const [one, other] = battle.units
  if (!one || !other) throw new Error('Two march.')
  Object.assign(other, { x: one.x, y: one.y })
  battle.command({ k: 'stop', ids: [one.id, other.id] })
  // `keepApart` runs after the troops' own turns, so walking or fighting there would blur the
  // distance measured below.
  for (const unit of [one, other]) unit.cd = 99
  battle.step()
  expect(Math.abs(one.x - other.x)).toBeGreaterThanOrEqual(90)
})
