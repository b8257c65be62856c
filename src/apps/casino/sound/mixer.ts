// Mixes the casino's music and sound effects, and keeps the player's switch for each of the two.
import { readStored, writeStored } from '#common/storage/storage.ts'
import { openAudio } from '#ui/sounds/audio.ts'

interface Mixer {
  readonly music: GainNode
  readonly effects: GainNode
}

const MUSIC_GAIN = 0.32

type Switch = 'casino.music' | 'casino.sound'
const isOn = {
  'casino.music': readStored('casino.music') !== 'off',
  'casino.sound': readStored('casino.sound') !== 'off',
}

export const casinoMusicOn = (): boolean => isOn['casino.music']
export const casinoSoundsOn = (): boolean => isOn['casino.sound']

/** Music gets more bass and less hiss. A compressor keeps sounds from clipping when many play at once. */
export function makeMixer(audio: BaseAudioContext): Mixer {
  const master = new GainNode(audio, { gain: 0.9 })
  master.connect(new DynamicsCompressorNode(audio, { threshold: -14, ratio: 3 })).connect(audio.destination)
  const effects = new GainNode(audio, { gain: casinoSoundsOn() ? 1 : 0 })
  effects.connect(master)
  const music = new GainNode(audio, { gain: casinoMusicOn() ? MUSIC_GAIN : 0 })
  music
    .connect(new BiquadFilterNode(audio, { type: 'lowshelf', frequency: 180, gain: 6 }))
    .connect(new BiquadFilterNode(audio, { type: 'highshelf', frequency: 3500, gain: -5 }))
    .connect(master)
  return { music, effects }
}

let mixer: Mixer | null = null

/**
 * Returns the mixer, and keeps the page's sound awake for at least this many seconds. Null before the player's first
 * press, and on devices without sound.
 */
export function startCasinoAudio(seconds = 0): Mixer | null {
  const audio = openAudio(seconds)
  if (audio) mixer ??= makeMixer(audio)
  return audio && mixer
}

function turn(which: Switch, on: boolean, bus: GainNode | undefined, gain: number, glide: number): void {
  isOn[which] = on
  writeStored(which, on ? 'on' : 'off')
  bus?.gain.setTargetAtTime(on ? gain : 0, bus.context.currentTime, glide)
}

export const setCasinoMusic = (on: boolean): void => turn('casino.music', on, mixer?.music, MUSIC_GAIN, 0.1)
export const setCasinoSounds = (on: boolean): void => turn('casino.sound', on, mixer?.effects, 1, 0.05)
