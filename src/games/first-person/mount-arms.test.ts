// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { Sheet } from '../pixels/sheet.ts'
import { type ArmsController, mountArms } from './mount-arms.ts'

beforeEach(() => {
  localStorage.clear()
  // Without pictures the hands draw nothing, so their pen only needs the two methods that are
  // called anyway.
  vi.spyOn(Sheet.prototype, 'picture').mockReturnValue(null)
  const pen = { clearRect: () => {}, setTransform: () => {} }
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never)
})

/**
 * The weapon is stored before mounting because the controller reads it only in its constructor.
 * The half second afterwards lets the hands come up; until then they are busy and no weapon fires.
 */
function open(weapon: string, up = true) {
  writeStoredJson('quenrix.arms.v1', { weapon, up })
  const arms = mountArms(document.createElement('div'))
  const used: string[] = []
  arms.onUse(({ id }) => used.push(id))
  run(arms, 0.5)
  return { arms, used }
}

/**
 * Time passes in whole frames of 1/60 second: 0.16 seconds become 10 frames, and 0.02 become one.
 */
function run(arms: ArmsController, seconds: number): void {
  for (let left = Math.round(seconds * 60); left > 0; left--) arms.frame(1 / 60, 0, false)
}

test('a tap counts if it comes just before the weapon is ready, but no earlier', () => {
  const { arms, used } = open('pistol')
  // A press stays valid for 0.25 seconds. The one after 0.16 seconds lasts until the pistol is
  // ready again, but the one 0.02 seconds after a shot runs out first, so four presses give three
  // shots.
  for (const since of [0, 0.16, 0.5, 0.02]) {
    run(arms, since)
    arms.use()
  }
  run(arms, 1)
  expect(used).toHaveLength(3)
})

test('a held trigger fires a pistol once, and an SMG until its rounds are gone', () => {
  const { arms, used } = open('pistol')
  arms.hold(true)
  run(arms, 2)
  expect(used).toEqual(['pistol'])
  // Changing weapons doesn't release the trigger, so without this the automatic SMG would start
  // firing as soon as it was up, before its rounds are set to 5.
  arms.hold(false)
  arms.slot(4)
  run(arms, 0.5)
  arms.left({ smg: 5 })
  arms.hold(true)
  run(arms, 0.8)
  expect(used.slice(1)).toEqual(Array(5).fill('smg'))
  // The sixth attempt finds no round, so it fires nothing and takes up the best other weapon.
  expect(arms.state.weapon).toBe('laser')
})

test('the grenades are put away after the last one was thrown', () => {
  const { arms, used } = open('grenade')
  arms.left({ grenade: 1 })
  arms.use()
  run(arms, 0.8)
  // The empty weapon stays in hand until the cooldown is over and the throw has been shown.
  expect([used, arms.state.weapon]).toEqual([['grenade'], 'grenade'])
  run(arms, 0.3)
  expect(arms.state.weapon).toBe('laser')
})

test('the last remote mine can still be set off, and that uses up no other mine', () => {
  const { arms, used } = open('remotemine')
  let laid = 0
  arms.laid((weapon) => (weapon === 'remotemine' ? laid : 0))
  // This plays the part of the game: a use lays a mine if none is laid, and otherwise sets it off.
  arms.onUse(() => {
    laid = laid > 0 ? 0 : 1
  })
  const press = () => {
    arms.use()
    run(arms, 1)
    return [arms.state.weapon, arms.state.ammo, laid]
  }
  arms.left({ remotemine: 2 })
  // Only laying costs a round. After the third press no rounds are left, but the laid mine keeps
  // the weapon in hand.
  expect([press(), press(), press()]).toEqual([
    ['remotemine', 1, 1],
    ['remotemine', 1, 0],
    ['remotemine', 0, 1],
  ])
  // The weapon can be put away and taken out again, although it has no mine left.
  arms.slot(1)
  run(arms, 0.5)
  // Key 5 goes through several weapons in turn; the limit of 9 keeps a failure from looping
  // forever.
  for (let presses = 0; presses < 9 && arms.state.weapon !== 'remotemine'; presses++) arms.slot(5)
  run(arms, 0.5)
  expect(press()[2]).toBe(0)
  // With no round and no laid mine, the weapon is put away, and key 5 now passes over it.
  expect([used.length, arms.state.weapon, arms.slot(5) && arms.state.weapon]).toEqual([4, 'laser', 'crossbow'])
})

test('a weapon is full again after the hands were down for three seconds', () => {
  const { arms } = open('pistol')
  arms.left({ pistol: 5 })
  arms.toggle()
  arms.use()
  run(arms, 2.9)
  expect(arms.state).toMatchObject({ up: false, ammo: 5 })
  run(arms, 0.2)
  expect(arms.state.ammo).toBe(200)
  arms.left({ pistol: 5 })
  // The refill happens only at the moment when the hands have been down for 3 seconds, so waiting
  // longer doesn't bring another.
  run(arms, 9)
  expect(arms.state.ammo).toBe(5)
  // With the hands down, this only raises them and keeps the pistol.
  arms.next(1)
  expect(arms.state).toMatchObject({ up: true, weapon: 'pistol' })
  arms.refills(false)
  arms.toggle()
  run(arms, 9)
  expect(arms.state.ammo).toBe(5)
})

test('a room decides which weapons are allowed, and how much ammunition there is', () => {
  const { arms } = open('rifle')
  arms.left({ rifle: 12 })
  arms.left({ sniper: 40 })
  expect(arms.state.ammo).toBe(12)
  arms.allow(['pistol', 'smg', 'spoon'])
  expect(arms.state.weapon).toBe('smg')
  arms.kit({ pistol: 5, smg: 90 })
  expect(arms.state).toMatchObject({ ammo: 90, max: 90 })
  expect(arms.slot(7)).toBe(false)
  arms.allow(null)
  // The kit still applies although all weapons are allowed again, and key 7 doesn't replace the
  // SMG.
  arms.slot(7)
  expect(arms.state.weapon).toBe('smg')
  arms.kit(null)
  expect(arms.state).toMatchObject({ ammo: 200, max: 200 })
})

test('the weapon that the player held is remembered, and an unknown one becomes fists', () => {
  const { arms } = open('laser', false)
  expect(arms.state).toMatchObject({ weapon: 'laser', up: false })
  // The hands were down, so the key both raises them and changes the weapon, and both are stored.
  arms.slot(2)
  expect(readStoredJson('quenrix.arms.v1')).toEqual({ weapon: 'pistol', up: true })
  arms.dispose()
  expect(open('spoon').arms.state).toMatchObject({ weapon: 'fists', up: true, ammo: null })
})
