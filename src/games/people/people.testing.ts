// Made-up people for stages, where no network runs. They walk about, talk, make gestures, fight, and have badges of
// every metal.
import { every } from '#common/clock.ts'
import { defaultAvatarLook } from '../looks/default-look.ts'
import type { joinWorldRoom } from '../rooms/join-world-room.ts'
import type { WorldPerson } from '../rooms/people.ts'

const NAMES = ['Mira', 'Otto', 'Juno', 'Pavel', 'Ines', 'Tariq', 'Wren', 'Kofi']
const LINES = ['Hello there.', 'Hands up, if you dare.', 'Have you seen a prize here?', 'Nice weather for a block.']
const ANIMS = ['walk', 'stand', 'run', 'emote', 'crouch', 'walk', 'stand', 'sit']
const WEAPONS = ['fists', 'rifle', 'sword', 'pistol']

/** Returns one of these people, after they have walked for `seconds`. They are the same on every device. */
function stagePerson(at: number, seconds: number): WorldPerson {
  const anim = ANIMS[at % ANIMS.length] ?? 'stand'
  const moves = anim === 'walk' || anim === 'run'
  // Neighbours in the list are 2.4 radians apart on their circles. Only those who walk or run add
  // 0.35 radians a second; the rest keep their angle.
  const angle = at * 2.4 + (moves ? 0.35 * seconds : 0)
  // The radius goes from 2 to 5.5 in steps of 0.5, so eight people each have a circle of their
  // own.
  const far = 2 + 0.5 * (at % 8)
  const fight = at % 2 === 1
  const name = NAMES[at % NAMES.length] ?? ''
  // For the eight names, health falls from 100 to 23. The people at 2 and 6 have no look, so they
  // are drawn as heroes.
  return {
    id: `person ${at}`,
    name,
    number: at % 3 ? at : null,
    pfp: null,
    level: (at * 13) % 60,
    x: far * Math.sin(angle),
    y: 0,
    z: -6 + far * Math.cos(angle),
    yaw: moves ? angle - Math.PI / 2 : Math.PI,
    anim,
    fight,
    hp: 100 - 11 * at,
    weapon: fight ? (WEAPONS[at % WEAPONS.length] ?? '') : '',
    look: at % 4 === 2 ? null : defaultAvatarLook(`${name} ${at}`),
  }
}

export const joinStagePeople: typeof joinWorldRoom = (room, handlers = {}) => {
  // Counts quarters of a second, so `beats / 4` is the time in seconds.
  let beats = 0
  const beat = () => {
    handlers.onPeople?.(NAMES.map((_, at) => stagePerson(at, beats / 4)))
    const speaker = stagePerson((beats / 12) % NAMES.length, 0)
    const text = LINES[(beats / 12) % LINES.length]
    if (beats % 12 === 0 && text) handlers.onSay?.({ ...speaker, text, at: 0, mine: false })
    beats++
  }
  const rank = {
    i: 13,
    name: 'Silver I',
    pips: 2,
    badge: 'silver-1-2',
    xp: 700,
    from: 650,
    next: 775,
    open: [],
    up: false,
  }
  const stops = [every(250, beat)]
  // Waits until the caller has the returned room before any handler runs. The direct `beat` then
  // shows people at once instead of after 250 ms.
  queueMicrotask(() => {
    const you = { id: 'me', signed: true, name: null, number: null, hear: 30, voice: 40, hp: 100, fights: true }
    handlers.onYou?.({ ...you, rank, hands: null, kit: null })
    handlers.onPrize?.({ id: 'prize', x: -3, y: 0, z: -3, clue: 'Where the torches never go out.' })
    beat()
  })
  return {
    room,
    move: () => {},
    listener: () => {},
    // Must be the same id that `onYou` reports.
    me: () => 'me',
    // Gives one answer for each hit, in the same order, and leaves the people's health as it is.
    act: async ({ hits }) => hits.map(() => ({ harm: 8 })),
    claim: async () => 'Somebody else was there first.',
    say: async () => null,
    talk: async () => null,
    table: async () => ({}),
    close: () => {
      for (const stop of stops) stop()
    },
  }
}
