// The ten tracks that Quenrix brings along: places of the games play them, and the player lists them.
// art/sounds/make.ts makes the files.

/** In the player's order. */
const NAMES = {
  genesis: 'Genesis',
  descent: 'Descent',
  'the-deep': 'The Deep',
  frostbite: 'Frostbite',
  canopy: 'Canopy',
  dust: 'Dust',
  magma: 'Magma',
  summit: 'Summit',
  monument: 'Monument',
  spotted: 'Spotted',
} as const

export type Track = keyof typeof NAMES

const TRACKS = Object.keys(NAMES) as Track[]

/** Addresses of MP3s of about a minute, which end where they begin. */
export const SOUNDTRACK_FILES = Object.fromEntries(
  TRACKS.map((track) => [track, `./maze/music/${track}.mp3`]),
) as Readonly<Record<Track, string>>

export interface SoundtrackItem {
  /** The item's key in the player. */
  key: `ost:${Track}`
  name: string
  /** Who made it. */
  by: string
  file: string
}

export const SOUNDTRACK: readonly SoundtrackItem[] = TRACKS.map((track) => ({
  key: `ost:${track}`,
  name: NAMES[track],
  by: 'Quenrix',
  file: SOUNDTRACK_FILES[track],
}))
