// The ten tracks that come with Quenrix. The games play them, and the music player lists them. art/sounds/make.ts makes
// the files.

/**
 * The tracks in the order of the music player, each with its length in seconds. So the player can list the lengths
 * without loading the files.
 */
const NAMED = {
  genesis: ['Genesis', 64],
  descent: ['Descent', 63],
  'the-deep': ['The Deep', 64],
  frostbite: ['Frostbite', 66],
  canopy: ['Canopy', 65],
  dust: ['Dust', 66],
  magma: ['Magma', 64],
  summit: ['Summit', 67],
  monument: ['Monument', 64],
  spotted: ['Spotted', 64],
} as const

export type Track = keyof typeof NAMED

const TRACKS = Object.keys(NAMED) as Track[]

/** The addresses of the tracks: MP3 files of about a minute, made to be played in a loop. */
export const SOUNDTRACK_FILES = Object.fromEntries(
  TRACKS.map((track) => [track, `./maze/music/${track}.mp3`]),
) as Readonly<Record<Track, string>>

export interface SoundtrackItem {
  /** The item's key in the music player. */
  key: `ost:${Track}`
  name: string
  /** The artist. */
  by: string
  file: string
  seconds: number
}

export const SOUNDTRACK: readonly SoundtrackItem[] = TRACKS.map((track) => ({
  key: `ost:${track}`,
  name: NAMED[track][0],
  seconds: NAMED[track][1],
  by: 'Quenrix',
  file: SOUNDTRACK_FILES[track],
}))
