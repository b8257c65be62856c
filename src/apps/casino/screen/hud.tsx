// The strip above the picture: where the player is, what they have, and the two switches for sound.
import { type Ref, useState } from 'react'
import { Icon } from '#ui/icon.tsx'
import { ticketsText } from '../chips/tickets.ts'
import { formatDollars } from '../rules/money.ts'
import { casinoMusicOn, casinoSoundsOn, setCasinoMusic, setCasinoSounds } from '../sound/mixer.ts'
import styles from './casino.module.css'
import type { Overlay } from './overlay.ts'

/**
 * Picked from `Overlay`, so that the screen can spread the whole overlay into this component.
 */
type HudProps = Pick<Overlay, 'place' | 'title' | 'note' | 'chips' | 'isWon' | 'tickets'> & {
  ref?: Ref<HTMLElement>
  /**
   * Called after either switch has changed; the screen passes `casino.hear()`.
   */
  onSound: () => void
}

export function Hud({ ref, place, title, note, chips, isWon, tickets, onSound }: HudProps) {
  // The mixer's setting is only the starting value. From then on this is a copy, so a change made
  // elsewhere would not show on the button.
  const [music, setMusic] = useState(casinoMusicOn)
  const [sounds, setSounds] = useState(casinoSoundsOn)
  // On the title screen only the chips and tickets go. The header itself stays, because its height
  // is measured to place the picture's free area.
  const isTitle = place === 'title'
  return (
    <header ref={ref} className={styles.hud} data-bare={isTitle}>
      <p>
        <b>{title}</b>
        {note && <small>{note}</small>}
      </p>
      {!isTitle && (
        <span className={styles.held}>
          <b title="in chips" data-won={isWon}>
            {formatDollars(chips)}
          </b>
          {tickets !== null && place !== 'outside' && (
            <small title="Tickets won at the arcade, for prizes at its counter. They can't be bought, sent or sold.">
              {ticketsText(tickets)}
            </small>
          )}
        </span>
      )}
      <button
        type="button"
        title="Music"
        aria-pressed={music}
        onClick={() => {
          // The mixer comes first, so that `onSound` already finds the new setting. `music` keeps
          // its old value throughout this handler, so both calls get the same result.
          setCasinoMusic(!music)
          setMusic(!music)
          onSound()
        }}
      >
        <Icon name="sound" size={20} />
      </button>
      <button
        type="button"
        title="Sounds"
        aria-pressed={sounds}
        onClick={() => {
          // The same order as for the music: mixer, button, then `onSound`.
          setCasinoSounds(!sounds)
          setSounds(!sounds)
          onSound()
        }}
      >
        <Icon name="bell" size={20} />
      </button>
    </header>
  )
}
