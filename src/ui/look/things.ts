// The widgets that can stand on a wide desktop.

export const DESK_THINGS = [
  { id: 'coin', name: 'Your coin', says: "your number's coin, turning", w: 190, h: 190 },
  { id: 'clock', name: 'Clock', says: 'the time and the day', w: 250, h: 96 },
  { id: 'price', name: 'Price', says: 'what a BSV costs, and its last day', w: 250, h: 140 },
  { id: 'balance', name: 'Balance', says: 'what you have, with a way to hide it', w: 250, h: 128 },
  { id: 'playing', name: 'Now playing', says: 'what the Player is playing', w: 250, h: 116 },
  { id: 'clicker', name: 'Clicker', says: 'how many clicks are on chain', w: 250, h: 100 },
] as const

export type DeskThingId = (typeof DESK_THINGS)[number]['id']

const isDeskThing = (id: unknown): id is DeskThingId => DESK_THINGS.some((thing) => thing.id === id)

/** The widgets in the list that exist, each once, in the order of the list. */
export const cleanThings = (list: unknown): DeskThingId[] =>
  Array.isArray(list) ? [...new Set(list.filter(isDeskThing))] : []
