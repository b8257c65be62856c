import type { ReactNode } from 'react'
import type { LookSettings } from '#common/types/look.ts'
import { Choices } from '#ui/controls/choices.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { playUiSound, UI_SOUNDS } from '#ui/sounds/ui-sounds.ts'
import type { LookEdit } from './edit.ts'
import { GraphicsRows } from './graphics-rows.tsx'
import styles from './personalize.module.css'

interface DeskRow {
  name: string
  label: string
  /** What each choice is called, and what it changes. */
  choices: Readonly<Record<string, Partial<LookSettings>>>
  /** Only shows this row on a wide screen. */
  wide?: true
  extra?: ReactNode
}

const SOUNDS = (
  <div className={styles.pills}>
    {UI_SOUNDS.map(({ id, name }) => (
      <Pill key={id} title="hear it" onClick={() => playUiSound(id, true)}>
        ▶ {name}
      </Pill>
    ))}
  </div>
)

const ROWS: readonly DeskRow[] = [
  {
    name: 'Icons',
    label: 'icon size',
    choices: { Small: { icons: 'small' }, Medium: { icons: 'medium' }, Large: { icons: 'large' } },
  },
  { name: 'Corners', label: 'corners', choices: { Square: { corners: 'square' }, Rounded: { corners: 'round' } } },
  { name: 'Windows', label: 'windows', choices: { Solid: { glass: false }, 'See-through': { glass: true } } },
  {
    name: 'Clock',
    label: 'clock',
    choices: { Off: { clock: 'off' }, '12-hour': { clock: '12' }, '24-hour': { clock: '24' } },
    wide: true,
  },
  {
    name: 'Headings',
    label: 'the names over each group of apps',
    choices: { Shown: { legend: true }, Hidden: { legend: false } },
    wide: true,
  },
  {
    name: 'Money on the taskbar',
    label: 'money on the taskbar',
    choices: { Shown: { money: true }, Hidden: { money: false } },
  },
  {
    name: 'Messages',
    label: 'messages popping up and on the taskbar',
    choices: {
      'With what they say': { chatBar: 'words' },
      'Who and where only': { chatBar: 'names' },
      Off: { chatBar: 'off' },
    },
  },
  {
    name: 'Desktop sounds',
    label: 'a sound when a window opens or closes',
    choices: { On: { sounds: true }, Off: { sounds: false } },
    wide: true,
    extra: SOUNDS,
  },
]

const NOTICE_ROWS: readonly DeskRow[] = [
  {
    name: 'Notification sound',
    label: 'a sound for a notification',
    choices: { On: { chatSound: true }, Off: { chatSound: false } },
  },
]

export function DeskRows({ look, change, narrow }: LookEdit & { narrow: boolean }) {
  const choose = (part: Partial<LookSettings>) => {
    change(part)
    if (part.sounds) playUiSound('open', true)
  }
  const draw = ({ name, label, choices, wide, extra }: DeskRow) => {
    if (wide && narrow) return null
    const names = Object.keys(choices)
    const taken = names.find((one) =>
      Object.entries(choices[one] ?? {}).every(([field, value]) => look[field as keyof LookSettings] === value),
    )
    return (
      <div key={name} className={styles.row}>
        <span>{name}</span>
        <Choices
          label={label}
          options={Object.fromEntries(names.map((one) => [one, one]))}
          value={taken ?? ''}
          onChange={(one) => choose(choices[one] ?? {})}
        />
        {extra}
      </div>
    )
  }
  return (
    <section>
      <h2>Desktop</h2>
      {ROWS.map(draw)}
      <GraphicsRows />
      {NOTICE_ROWS.map(draw)}
    </section>
  )
}
