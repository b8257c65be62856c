// Sound effects of the games: each is loaded once, and can then play any number of times, even at the same time.

import { clamp } from '#common/numbers.ts'
import { request } from '#common/request.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { openAudio } from '#ui/sounds/audio.ts'
import { SOUND_FILES, type SoundName } from './sound-files.ts'

const SWITCH = 'maze.sound'

interface SoundOptions {
  /** From 0 to 2; 1 is normal. */
  volume?: number
  /** -1 is left, 1 is right. */
  pan?: number
  /** The speed, which also changes the pitch. */
  rate?: number
}

let master: GainNode | null = null
let off = readStored(SWITCH) === 'off'
let played = 0
const loads = new Map<SoundName, Promise<AudioBuffer | null>>()

/**
 * Starts the sound of the games, or wakes it up. Call this when something is pressed. Until then, no effects are heard.
 */
export function startSounds(): void {
  const audio = openAudio()
  if (!audio || master) return
  master = new GainNode(audio, { gain: off ? 0 : 1 })
  // Without the compressor, many shots at once would sound distorted.
  const compressor = new DynamicsCompressorNode(audio, { threshold: -12, knee: 12, ratio: 4 })
  master.connect(compressor).connect(audio.destination)
}

export function playSound(name: SoundName, options: SoundOptions = {}): void {
  if (!master || off) return
  played++
  const out = master
  void load(name, out.context).then((sound) => sound && play(sound, out, options))
}

function play(sound: AudioBuffer, out: GainNode, { volume = 1, pan = 0, rate = 1 }: SoundOptions): void {
  const audio = openAudio(sound.duration / rate)
  if (!audio) return
  const source = new AudioBufferSourceNode(audio, { buffer: sound, playbackRate: rate })
  const loudness = new GainNode(audio, { gain: clamp(volume, 0, 2) })
  const side = new StereoPannerNode(audio, { pan: clamp(pan, -1, 1) })
  source.connect(loudness).connect(side).connect(out)
  source.start()
}

/** Loads effects before their first use. Does nothing until `startSounds` has been called. */
export function preloadSounds(names: readonly SoundName[]): void {
  if (master) for (const name of names) void load(name, master.context)
}

function load(name: SoundName, audio: BaseAudioContext): Promise<AudioBuffer | null> {
  const known = loads.get(name)
  if (known) return known
  const loading = read(name, audio).catch(() => {
    // Forget the failed load, so that the next call tries again.
    loads.delete(name)
    return null
  })
  loads.set(name, loading)
  return loading
}

async function read(name: SoundName, audio: BaseAudioContext): Promise<AudioBuffer> {
  const answer = await request(SOUND_FILES[name])
  return audio.decodeAudioData(await answer.arrayBuffer())
}

export const soundsOff = (): boolean => off

/** Switches the sound effects off or on. The device remembers this. Music has its own switch. */
export function setSoundsOff(silent: boolean): void {
  off = silent
  writeStored(SWITCH, silent ? 'off' : 'on')
  if (master) master.gain.value = silent ? 0 : 1
}

/** For tests: how many effects were asked for while the sound was on. */
export const soundsPlayed = (): number => played
