// Shows the waveform and the highest peak of every effect and song of the casino. A press plays the sound.
import { use } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { playSound, SOUND_NAMES, soundsOf } from './effects.ts'
import { play, type Sound, secondsOf } from './instruments.ts'
import { makeMixer } from './mixer.ts'
import { playSong, SONGS, type SongName, stopSong } from './songs.ts'

const RATE = 44_100
/** Seconds before the sound begins, because the compressor needs a moment before it lets anything through. */
const WARM_UP = 1

interface Recording {
  readonly name: string
  /** The loudest sample in each column of the picture. */
  readonly peaks: readonly number[]
  /**
   * Judged by the highest peak: `clips` from 1 up, `silent` below 0.01.
   */
  readonly fault: 'clips' | 'silent' | null
  readonly hear: () => void
}

/**
 * Each recording has its own offline context and mixer, since audio nodes can't be shared between
 * contexts.
 */
async function record(name: string, bus: 'music' | 'effects', sounds: readonly Sound[], hear: () => void) {
  const audio = new OfflineAudioContext(1, Math.ceil((WARM_UP + secondsOf(sounds) + 0.1) * RATE), RATE)
  // Going through the mixer makes its gains, filters and compressor count in the peaks, as when
  // the sound is played.
  play(makeMixer(audio)[bus], WARM_UP, sounds)
  const samples = (await audio.startRendering()).getChannelData(0).subarray(WARM_UP * RATE)
  // Rounded up so that 200 columns reach the last sample. The last few may be empty and then count
  // as 0: 11,025 samples make columns of 56, of which 197 are filled.
  const column = Math.ceil(samples.length / 200)
  const peaks = Array.from({ length: 200 }, (_, i) =>
    samples.subarray(i * column, (i + 1) * column).reduce((most, value) => Math.max(most, Math.abs(value)), 0),
  )
  const peak = Math.max(...peaks)
  const fault = peak >= 1 ? 'clips' : peak < 0.01 ? 'silent' : null
  return { name: `${name}, ${peak.toFixed(2)}`, peaks, fault, hear } satisfies Recording
}

/**
 * Made once, when the module loads, because `use` needs the same promise at each render. The
 * piano's picture shows the chord drawn then; a press can play another.
 */
const recordings = Promise.all([
  ...SOUND_NAMES.map((name) => record(name, 'effects', soundsOf(name), () => playSound(name))),
  ...(Object.keys(SONGS) as SongName[]).map((name) => {
    const { bars, beat, bar } = SONGS[name]
    // Moves each bar to its place in the song, four beats after the one before. The song is
    // recorded once through, with any opening and no repeat.
    const sounds = Array.from({ length: bars }, (_, i) =>
      bar(i).map((sound) => ({ ...sound, at: (sound.at ?? 0) + i * 4 * beat })),
    )
    return record(name, 'music', sounds.flat(), () => playSong(name))
  }),
])

/**
 * Suspends until all recordings are done, and one that fails makes the whole list fail.
 */
export const CasinoSounds = () => (
  <main style={{ padding: 16 }}>
    <h1>Casino sounds</h1>
    <ul style={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fill, minmax(210px, 1fr))', gap: 12 }}>
      {use(recordings).map(({ name, peaks, fault, hear }) => (
        <li key={name}>
          <Button onClick={hear}>
            {name} {fault}
          </Button>
          <svg
            viewBox="0 -50 200 100"
            width="200"
            height="60"
            aria-hidden="true"
            preserveAspectRatio="none"
            style={{ display: 'block' }}
          >
            <path d={peaks.map((peak, x) => `M${x} ${-50 * peak}V${50 * peak + 0.5}`).join('')} stroke="currentColor" />
          </svg>
        </li>
      ))}
    </ul>
    <Button onClick={stopSong}>Stop the song</Button>
  </main>
)
