// The sounds of the interface, the soundtrack, and the effects of the first-person games, each on a button to compare
// them.
import { type ReactNode, useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { playNoticeChime } from '#ui/sounds/notice-chime.ts'
import { playUiSound, UI_SOUNDS } from '#ui/sounds/ui-sounds.ts'
import { playSound, setSoundsOff, soundsOff, startSounds } from './effects.ts'
import { placeMusicOn, playPlaceMusic, setPlaceMusicOn, stopPlaceMusic } from './place-music.ts'
import { SOUND_FILES, type SoundName } from './sound-files.ts'
import { SOUNDTRACK_FILES, type Track } from './soundtrack.ts'

const page = { display: 'grid', gap: 'var(--space-5)', padding: 'var(--space-4)' }
/**
 * `as const` keeps `wrap` a literal type, because React's type for `flexWrap` does not take just
 * any string.
 */
const row = { display: 'flex', flexWrap: 'wrap', gap: 'var(--space-2)' } as const

function Group({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section style={{ display: 'grid', gap: 'var(--space-3)' }}>
      <h2>{name}</h2>
      {children}
    </section>
  )
}

function Effects() {
  // A copy for drawing the switch. React does not see changes to the variable in `effects.ts`, so
  // `onChange` has to set both.
  const [on, setOn] = useState(!soundsOff())
  const [pan, setPan] = useState(0)
  const play = (name: SoundName) => {
    // `playSound` does nothing before the output exists, so this comes first. Later calls keep the
    // same output.
    startSounds()
    // The pan is fixed when an effect starts, so moving the slider changes the next effect and not
    // one that is playing.
    playSound(name, { pan })
  }
  return (
    <Group name="Effects">
      <Check
        switch
        label="Effects"
        checked={on}
        onChange={(next) => {
          // This sets the shared output to 0 or 1, so it also silences effects that are already
          // playing.
          setSoundsOff(!next)
          setOn(next)
        }}
      />
      <label>
        From left to right{' '}
        <input
          type="range"
          min={-1}
          max={1}
          step={0.1}
          value={pan}
          onChange={(event) => setPan(Number(event.target.value))}
        />
      </label>
      <div style={row}>
        {(Object.keys(SOUND_FILES) as SoundName[]).map((name) => (
          <Button key={name} onClick={() => play(name)}>
            {name}
          </Button>
        ))}
      </div>
    </Group>
  )
}

function Music() {
  const [on, setOn] = useState(placeMusicOn())
  // The button pressed last, which is not always what is heard. With the switch off, a pressed
  // track is marked but silent.
  const [track, setTrack] = useState<Track | null>(null)
  const play = (next: Track | null) => {
    // Without `forced`, the track obeys the music switch. It is remembered even while the music is
    // off.
    if (next) playPlaceMusic(next)
    else stopPlaceMusic()
    setTrack(next)
  }
  return (
    <Group name="Music">
      <Check
        switch
        label="Music"
        checked={on}
        onChange={(next) => {
          // Switching off fades the track out in 0.8 seconds. Switching on plays the track that
          // was last asked for, if there is one.
          setPlaceMusicOn(next)
          setOn(next)
        }}
      />
      <div style={row}>
        {(Object.keys(SOUNDTRACK_FILES) as Track[]).map((name) => (
          <Button key={name} kind={name === track ? 'main' : 'plain'} onClick={() => play(name)}>
            {name}
          </Button>
        ))}
        <Button kind="quiet" onClick={() => play(null)}>
          Stop
        </Button>
      </div>
    </Group>
  )
}

/**
 * Music and effects have separate stored switches, so silencing one group leaves the other as it
 * was. Effects can overlap, while a new track fades out the one before it.
 */
export function Sounds() {
  return (
    <main style={page}>
      <h1>Sounds</h1>
      <Group name="Interface">
        <div style={row}>
          {UI_SOUNDS.map(({ id, name }) => (
            <Button key={id} onClick={() => playUiSound(id, true)}>
              {name}
            </Button>
          ))}
          <Button onClick={playNoticeChime}>News has come</Button>
        </div>
      </Group>
      <Music />
      <Effects />
    </main>
  )
}
