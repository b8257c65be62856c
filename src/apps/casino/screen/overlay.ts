// The texts and buttons that are shown over the picture. They are read after each frame, and drawn again only if they
// have changed.
import { isThumbed } from '#common/thumbed.ts'
import type { Line } from '../floor/floor-room.ts'
import type { FloorThing } from '../floor/records.ts'
import type { Button } from '../game.ts'
import type { OpenCasino } from '../open-casino.ts'

export type Place = 'title' | 'floor' | 'elevator' | 'cage' | 'game' | 'outside'

export interface Overlay {
  readonly place: Place
  /** Whether the player has only just come to this place. Taps are ignored then, except in a dialog. */
  readonly isJustThere: boolean
  readonly floor: number
  /** The name of the place, and a note about it, such as "Blackjack" and "$25 to $1,000". */
  readonly title: string
  readonly note: string
  /** In dollars. */
  readonly chips: number
  /** True for a moment after a win. */
  readonly isWon: boolean
  /** Tickets of the arcade; null on other floors. */
  readonly tickets: number | null
  /** The line of text that the casino is showing now. */
  readonly notice: string | null
  /** The words on the button for the thing within reach, such as "Sit down"; null if there is none. */
  readonly action: string | null
  readonly hint: string | null
  readonly buttons: readonly Button[]
  readonly lines: readonly Line[]
  readonly canTalk: boolean
}

const isSameButton = (a: Button, b: Button | undefined) =>
  a.label === b?.label && a.kind === b.kind && Boolean(a.off) === Boolean(b.off)

export function isSameOverlay(a: Overlay, b: Overlay): boolean {
  for (const name in a) {
    const key = name as keyof Overlay
    if (key !== 'buttons' && a[key] !== b[key]) return false
  }
  return a.buttons.length === b.buttons.length && a.buttons.every((button, at) => isSameButton(button, b.buttons[at]))
}

const ACTIONS: Readonly<Record<string, string>> = {
  exit: 'Leave the casino',
  elevator: 'Take the elevator',
  cage: 'Use the cage',
  bank: 'Use the ATM',
  sit: 'Sit down',
  piano: 'Play the piano',
  prizes: 'Go to the prize counter',
}
const actionOf = ({ use }: FloorThing) => (use ? (ACTIONS[use.game] ?? `Play: ${use.name}`) : null)

/** Says where the ATM is, in words that are true anywhere on the floor. Leaves out the keyboard on touch screens. */
const hint = () =>
  `Get chips at the ATM, in the far left corner of this hall. ${
    isThumbed() ? 'Tap where to go.' : 'Arrow keys or WASD to walk, or tap where to go; Space to use.'
  }`
const ARCADE = 7
const NO_BUTTONS: readonly Button[] = []

function titleOf({ place, hall, house, room }: OpenCasino): readonly [title: string, note: string] {
  if (place === 'title') return ['', '']
  if (place === 'outside') return ['Outside', '']
  if (place === 'game') {
    const [title = '', ...note] = (house.play?.thing.use?.name ?? '').split(', ')
    return [title, note.join(', ')]
  }
  const others = room.company.count
  return [
    `Floor ${hall.floor.n}: ${hall.floor.name}`,
    others ? `${others} ${others === 1 ? 'other' : 'others'} here` : '',
  ]
}

export function overlayOf(casino: OpenCasino): Overlay {
  const { place, hall, house, room, notice } = casino
  const [title, note] = titleOf(casino)
  const chips = house.chipsLeft()
  const atHand = place === 'floor' && !hall.isRiding ? hall.atHand : null
  const isNew = place === 'floor' && hall.floor.n === 1 && !chips && !atHand
  return {
    place,
    isJustThere: casino.isJustThere,
    floor: hall.floor.n,
    title,
    note,
    chips,
    isWon: house.play?.isWon ?? false,
    tickets: hall.floor.n === ARCADE ? house.tickets() : null,
    notice: notice.text,
    action: atHand && actionOf(atHand),
    hint: isNew ? hint() : null,
    buttons: house.play?.buttons() ?? NO_BUTTONS,
    lines: room.lines,
    canTalk: room.signed !== false,
  }
}
