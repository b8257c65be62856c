// Shows who left the skull that lies nearby, and their last words.
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { AtlasSprite } from '#games/first-person/bar/pictures.tsx'
import { boardName } from '../runs/board.ts'
import styles from './skull-card.module.css'
import type { SkullRow } from './skulls.ts'

export function SkullCard({ skull }: { readonly skull: SkullRow }) {
  // A reader's row without numbers or last words arrives with 0 and an empty message, and an empty
  // message leaves out the quote.
  const { district, furthest, kills, shots, seconds, message } = skull
  // Minutes are rounded but never fall below 1: 848 seconds give 14, and 9 seconds give 1 instead
  // of 0.
  return (
    <section aria-label="A skull" className={styles.skull}>
      <AtlasSprite name="deco-bones" box={64} sharp />
      <p>
        <b>{boardName(skull)}</b> fell here, in district {groupDigits(district)}
      </p>
      {message && <q>{message}</q>}
      <small>
        {groupDigits(furthest)} furthest · {counted(kills, 'kill')} · {counted(shots, 'shot')} ·{' '}
        {Math.max(1, Math.round(seconds / 60))} min
      </small>
    </section>
  )
}
