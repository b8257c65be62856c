// The music that changes with the place where the player is. One track plays in a loop, and fades into the next one.
import { every, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { hasPressed } from '#ui/sounds/audio.ts'
import { SOUNDTRACK_FILES, type Track } from './soundtrack.ts'

const SWITCH = 'maze.music'
/** Quieter than most effects. */
const MUSIC_VOLUME = 0.26
const CROSSFADE_SECONDS = 2.5
const STOP_SECONDS = 0.8

/** Beginnings of words in the name of a land, and the track for them. The first row that matches counts. */
const PLACES: readonly (readonly [RegExp, Track])[] = [
  [/\b(sea|ocean|coral|kelp|reef)/, 'the-deep'],
  [/\b(ice|frozen|glacier|tundra|snow|polar)/, 'frostbite'],
  [/\b(volcan|lava|magma|ash)/, 'magma'],
  [/\b(alpine|peak|mountain|highland)/, 'summit'],
  [/\b(jungle|rainforest|forest|mangrove|swamp|wetland|bog|marsh|taiga)/, 'canopy'],
  [/\b(desert|dune|badland|savanna|steppe|scrub|mesa)/, 'dust'],
]

/** Returns the track for a district's land. `height` is the district's number: 0 and 170 have tracks of their own. */
export function musicForPlace(biome: string, height = -1): Track {
  if (height === 0) return 'genesis'
  if (height === 170) return 'monument'
  const land = biome.toLowerCase()
  return PLACES.find(([words]) => words.test(land))?.[1] ?? 'descent'
}

interface Song {
  track: Track
  sound: HTMLAudioElement
  volume: { value: number }
  /** Ends the fade that is running. */
  endFade: () => void
  /** Stops following whether the app is in front. */
  release: () => void
}

let on = readStored(SWITCH) !== 'off'
let current: Song | null = null
/** The track for the latest place, also while the music is off. Switching the music on plays it. */
let wanted: Track | null = null

let iPhoneOutput: AudioContext | null = null

/**
 * Returns the volume control of a song. iPhones ignore the volume of a sound file, so on them the song goes through an
 * output that can be made quieter.
 */
function volumeOf(sound: HTMLAudioElement): Song['volume'] {
  sound.volume = 0
  if (sound.volume > 0) {
    iPhoneOutput ??= new AudioContext()
    const gain = new GainNode(iPhoneOutput, { gain: 0 })
    iPhoneOutput.createMediaElementSource(sound).connect(gain).connect(iPhoneOutput.destination)
    return gain.gain
  }
  return {
    get value() {
      return sound.volume
    },
    set value(volume) {
      sound.volume = volume
    },
  }
}

/**
 * Fades over to the track. Worlds with their own music switch set `forced`: the track then plays even if the switch
 * here is off.
 */
export function playPlaceMusic(track: Track, forced = false): void {
  if (!forced) wanted = track
  if (!on && !forced) return
  if (current?.track === track) {
    resume(current)
    return
  }
  const before = current
  current = begin(track)
  fade(current, MUSIC_VOLUME, CROSSFADE_SECONDS)
  if (before) end(before, CROSSFADE_SECONDS)
}

function begin(track: Track): Song {
  const sound = new Audio()
  sound.preload = 'none'
  sound.loop = true
  sound.src = SOUNDTRACK_FILES[track]
  const song: Song = { track, sound, volume: volumeOf(sound), endFade: () => {}, release: () => {} }
  // Pause while this app is behind a web page or in the phone's background.
  song.release = listen('quenrix:front', (front) => (front ? resume(song) : pause(song)))
  resume(song)
  return song
}

function resume({ sound }: Song): void {
  // A page can't play sound before the user's first press. That press then calls this again.
  if (!hasPressed()) return
  iPhoneOutput?.resume().catch(() => {})
  if (sound.paused) sound.play().catch(() => {})
}

function pause({ sound }: Song): void {
  sound.pause()
  // Pause the output while nothing plays, because it would keep the phone awake.
  if (!current || current.sound.paused) iPhoneOutput?.suspend().catch(() => {})
}

function end(song: Song, seconds: number): void {
  song.release()
  fade(song, 0, seconds, () => pause(song))
}

function fade(song: Song, target: number, seconds: number, then = () => {}): void {
  song.endFade()
  const from = song.volume.value
  const start = now()
  song.endFade = every(50, () => {
    const share = Math.min(1, (now() - start) / (seconds * 1000))
    song.volume.value = Math.min(1, Math.max(0, from + (target - from) * share))
    if (share < 1) return
    song.endFade()
    then()
  })
}

/** Starts the music if the page was not allowed to play it before. Call this when something is pressed. */
export function resumePlaceMusic(): void {
  if (on && current) resume(current)
}

export function stopPlaceMusic(): void {
  if (current) end(current, STOP_SECONDS)
  current = null
}

export const placeMusicOn = (): boolean => on

/** Switches the music on or off. The device remembers this. */
export function setPlaceMusicOn(music: boolean): void {
  on = music
  writeStored(SWITCH, music ? 'on' : 'off')
  if (!music) stopPlaceMusic()
  else if (wanted) playPlaceMusic(wanted)
}

export const placeMusicTrack = (): Track | null => current?.track ?? null
