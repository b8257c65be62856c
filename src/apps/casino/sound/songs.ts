// Plays one of the three songs, a bar at a time and always a little ahead of the clock.
import { every } from '#common/clock.ts'
import { ARCADE_BARS, ARCADE_BEAT, arcadeBar } from './arcade.ts'
import { play, type Sound } from './instruments.ts'
import { LOUNGE_BARS, LOUNGE_BEAT, loungeBar } from './lounge.ts'
import { casinoMusicOn, startCasinoAudio } from './mixer.ts'
import { SHOW_BARS, SHOW_BEAT, SHOW_OPENING, showBar } from './show.ts'

export type SongName = 'lounge' | 'arcade' | 'show'

interface Song {
  /** Seconds. */
  readonly beat: number
  readonly bars: number
  /** The bar that follows the last one when the song repeats. */
  readonly again: number
  readonly bar: (at: number) => readonly Sound[]
}

export const SONGS: Readonly<Record<SongName, Song>> = {
  lounge: { beat: LOUNGE_BEAT, bars: LOUNGE_BARS.length, again: 0, bar: loungeBar },
  arcade: { beat: ARCADE_BEAT, bars: ARCADE_BARS.length, again: 0, bar: arcadeBar },
  show: { beat: SHOW_BEAT, bars: SHOW_OPENING + SHOW_BARS.length, again: SHOW_OPENING, bar: showBar },
}

const AHEAD_SECONDS = 0.6
const TICK_MS = 120

let playing: SongName | null = null
let end = () => {}

/** Starts the song from its first bar, in place of any other. If this song is already playing, it just goes on. */
export function playSong(name: SongName = 'lounge'): void {
  const start = startCasinoAudio()?.music.context.currentTime
  if (start === undefined || name === playing) return
  stopSong()
  playing = name
  const song = SONGS[name]
  let bar = 0
  let next = start + 0.1
  const place = () => {
    // While the music is off the song waits at its next bar: unheard notes would keep the phone's sound awake.
    const music = casinoMusicOn() ? startCasinoAudio(4 * song.beat)?.music : null
    if (!music) return
    next = Math.max(next, music.context.currentTime)
    while (next < music.context.currentTime + AHEAD_SECONDS) {
      play(music, next, song.bar(bar))
      next += 4 * song.beat
      bar = bar + 1 < song.bars ? bar + 1 : song.again
    }
  }
  place()
  end = every(TICK_MS, place)
}

/** Stops the song. Notes that are already scheduled still play, for about three seconds at most. */
export function stopSong(): void {
  end()
  playing = null
}
