/*
 * Draws the settings block for how Quenrix boots: a choice of boot mode and a switch for the boot
 * sound. Both are kept in storage as short texts. A new mode is written through restartWith, while
 * the sound is written directly.
 */
import { useState } from 'react'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { Check } from '#ui/controls/check.tsx'
import { Select } from '#ui/controls/field.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'
import { restartWith } from './restart.ts'

const MODE_KEY = 'boot.mode'
const SOUND_KEY = 'boot.sound'

const MODES = [
  ['off', 'straight to the desktop'],
  ['quick', 'a glimpse of the machine, then the desktop'],
  ['full', 'the whole check, then the desktop'],
  ['terminal', 'boot to a prompt'],
] as const

/** Settings for what the user sees and hears when Quenrix starts. */
export function StartingUp({ desk }: { desk: Desk }) {
  // Any stored value other than 'off' counts as on, so the sound is on until the user turns it
  // off.
  const [sound, setSound] = useState(() => readStored(SOUND_KEY) !== 'off')
  // Looking the stored value up in MODES turns a missing or unknown one into 'quick', so the
  // Select gets one of its own options.
  const mode = MODES.find(([value]) => value === readStored(MODE_KEY))?.[0] ?? 'quick'

  return (
    <Block
      title="Starting up"
      hint="What you see when Quenrix opens. Booting to a prompt gives you the terminal and nothing else. Everything is still there, a command away."
    >
      <Select
        label="When Quenrix opens"
        hint="Choosing another one locks the wallet and starts Quenrix again."
        options={MODES}
        value={mode}
        disabled={desk.busy || desk.saving}
        onChange={(chosen) => restartWith(desk, () => writeStored(MODE_KEY, chosen))}
      />
      <Check
        switch
        label="Play the boot sound"
        checked={sound}
        onChange={(isOn) => {
          writeStored(SOUND_KEY, isOn ? 'on' : 'off')
          setSound(isOn)
        }}
      />
    </Block>
  )
}
