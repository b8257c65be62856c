// Plays a game without a screen: a real house, a clock that only moves when told, and a pen that draws nothing.
import { openChainTip } from '../chips/chain-tip.ts'
import { setChips } from '../chips/chips.ts'
import type { Pen, Point } from '../draw/base/pen.ts'
import { FloorRoom } from '../floor/floor-room.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Game, Spot } from '../game.ts'
import { toChipUnits } from '../rules/money.ts'
import { OpenHouse } from './open-house.ts'

export const AREA = { w: 180, h: 320, top: 27, bottom: 284 }
export const PLAYER = '1Player'

const canvas = { width: AREA.w, height: AREA.h }
export const pen = new Proxy({ canvas } as unknown as Pen, {
  get: (own, name) => (name === 'canvas' ? own.canvas : () => ({ addColorStop: () => {} })),
  set: () => true,
})

export interface Playing {
  readonly house: OpenHouse
  /** What the casino said, the newest last. */
  readonly told: readonly string[]
  /** Presses a key below the picture. */
  key(label: string | RegExp): void
  /** Keys that can be pressed now. */
  keys(): readonly string[]
  /** Lays dollars on the first place that takes chips, or on the one with this id. */
  lay(dollars: number, id?: string): void
  /** Presses a place, or lays the chips in the hand there. */
  touch(spot: Spot): void
  /** Presses a button of the picture. */
  press(id: string): void
  /** Drags the mouse across the picture, in a straight line and at an even speed. */
  pull(from: Point, to: Point, ms: number): void
  /** Lets time pass, a frame at a time. */
  wait(ms: number): void
  leave(): void
}

/** Does something at random: lays chips anywhere, presses anything, throws what can be thrown. */
export function fumble({ house, ...game }: Playing, choose: () => number): void {
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(choose() * items.length)]
  const spots = house.play?.view.spots() ?? []
  const place = pick(spots.filter((one) => one.place))
  const key = pick(game.keys())
  const spot = pick(spots)
  const way = choose()
  if (way < 0.4 && place) {
    if (house.available() >= 50) house.hand.hold(50)
    game.touch(place)
  } else if (way < 0.8 && key) game.key(key)
  else if (spot) game.touch(spot)
  if (house.play?.view.pointer) {
    const from = [AREA.w * choose(), AREA.top + 200 * choose()] as const
    game.pull(from, [from[0] + 30 * choose() - 15, from[1] - 90 * choose()], 100)
  }
  game.wait(choose() < 0.3 ? 2500 * choose() : 60)
}

/** Sits down at the game with this many dollars in chips. */
export function playing(game: Game, thing: FloorThing, dollars = 1000, Room = FloorRoom): Playing {
  setChips(PLAYER, toChipUnits(dollars))
  const told: string[] = []
  let time = 1000
  const now = () => time
  const tell = (text: string) => void told.push(text)
  const room = new Room(now, tell)
  const chain = openChainTip({
    now,
    tell,
    shout: () => {},
    sound: () => {},
    identity: () => PLAYER,
    arrived: (tip) => house.keep(() => house.play?.view.block?.(tip)),
  })
  const house: OpenHouse = new OpenHouse(PLAYER, [game], {
    now,
    tell,
    room,
    chain,
    scale: () => 2,
    tables: () => 'here',
    copy: () => {},
    left: () => {},
  })
  const frame = () => house.keep(() => house.play?.frame(pen, AREA, time, 0.02))
  const find = (isIt: (spot: Spot) => unknown): Spot => {
    frame()
    const spot = house.play?.view.spots().find(isIt)
    if (!spot) throw new Error('There is no such place in the picture.')
    return spot
  }
  const touch = ({ x, y, w, h }: Spot) => {
    const stroke = { x: x + w / 2, y: y + h / 2, at: time, touch: false }
    house.keep(() => house.play?.stroke({ ...stroke, kind: 'down' }, false))
    house.keep(() => house.play?.stroke({ ...stroke, kind: 'up' }, false))
  }
  const wait = (ms: number) => {
    for (const end = time + ms; time < end; ) {
      time = Math.min(end, time + 20)
      frame()
    }
  }
  house.sitAt(thing, AREA)
  frame()
  return {
    house,
    told,
    touch,
    keys: () => (house.play?.buttons() ?? []).filter(({ off }) => !off).map(({ label }) => label),
    key: (label) => {
      const isIt = (words: string) => (typeof label === 'string' ? words.startsWith(label) : label.test(words))
      const key = house.play?.buttons().find((one) => !one.off && isIt(one.label))
      if (!key) throw new Error(`There is no key ${label} to press.`)
      house.keep(key.press)
      frame()
    },
    lay: (sum, id) => {
      house.hand.hold(sum)
      touch(find((spot) => spot.place && (id === undefined || spot.id === id)))
    },
    press: (id) => {
      touch(find((spot) => spot.press && spot.id === id))
      frame()
    },
    pull: ([x, y], [toX, toY], ms) => {
      const steps = Math.ceil(ms / 20)
      for (let at = 0; at <= steps; at++) {
        const part = at / steps
        const stroke = { x: x + (toX - x) * part, y: y + (toY - y) * part, at: time, touch: false }
        house.keep(() => house.play?.stroke({ ...stroke, kind: at ? 'move' : 'down' }, false))
        if (at === steps) house.keep(() => house.play?.stroke({ ...stroke, kind: 'up' }, false))
        else wait(ms / steps)
      }
    },
    wait,
    leave: () => house.leave(),
  }
}
