// The music of the shared worlds. It has its own switch, and is off until the user turns it on.
import { useEffect } from 'react'
import { newListeners } from '#common/listeners.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { placeMusicTrack, playPlaceMusic, stopPlaceMusic } from './place-music.ts'
import { onPress } from './presses.ts'
import type { Track } from './soundtrack.ts'

const WORLD_MUSIC_KEY = 'world.music'

let on = readStored(WORLD_MUSIC_KEY) === 'on'
/** The track of the world that is open. */
let current: Track | null = null
const listeners = newListeners()

export const worldMusicOn = (): boolean => on

function setWorldMusic(music: boolean): void {
  on = music
  writeStored(WORLD_MUSIC_KEY, music ? 'on' : 'off')
  if (!music) stopPlaceMusic()
  else if (current) playPlaceMusic(current, true)
  listeners.tell()
}

export const toggleWorldMusic = (): void => setWorldMusic(!on)

/** Calls the listener whenever the music is switched on or off, until the returned function is called. */
export const onWorldMusicChange = listeners.subscribe

/** Plays the track while the world is open and the user has music switched on. */
export function useWorldMusic(track: Track | null): void {
  useEffect(() => (track ? enter(track) : undefined), [track])
}

function enter(track: Track): () => void {
  current = track
  const play = () => {
    if (on && current === track) playPlaceMusic(track, true)
  }
  play()
  // The page can't play sound before the user's first press, so try again then.
  const stopListening = onPress(play, true)
  return () => {
    stopListening()
    if (current === track) current = null
    if (placeMusicTrack() === track) stopPlaceMusic()
  }
}
