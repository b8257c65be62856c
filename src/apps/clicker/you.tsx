/*
 * Shows a player's progress from three values that the parent passes in, and keeps no state. The
 * count of clicks goes through `clickLevel` for the level and its bar, the won ids are matched
 * against the full list of badges, and the recent clicks become buttons that open an explorer
 * page. With no recent clicks, that whole section is left out, heading included.
 */
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { Button } from '#ui/controls/button.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { ProgressBar } from '#ui/spinner.tsx'
import styles from './clicker.module.css'
import type { ClickState } from './clicking.ts'
import { BadgeMark } from './marks/marks.tsx'
import { BADGES, clickLevel } from './rules/game.ts'
import { countText } from './rules/words.ts'

/** The user's own game: level, badges, and the latest clicks, each with a link to its transaction. */
export function You({ life, badges, recent }: Pick<ClickState, 'life' | 'badges' | 'recent'>) {
  // `at` is a share that the bar needs as a percentage, so 0.4 is passed on as 40. `to` is the
  // count written after "of".
  const { level, at, to } = clickLevel(life)
  return (
    <>
      <section className={styles.part}>
        <h2>You</h2>
        <p className={styles.level}>
          <b>Level {level}</b>
          <small className="quiet">
            {countText(life)} of {countText(to)}
          </small>
        </p>
        <ProgressBar label={`Level ${level}`} value={100 * at} />
        <ul className={styles.badges} aria-label="Badges">
          {BADGES.map(({ id, name, how }) => {
            // Badges not yet won are listed too, and their tooltip tells how to win them.
            // `data-won` becomes undefined for these, because React would write a false value as
            // the text "false" and the attribute would still be there.
            const isWon = badges.includes(id)
            return (
              <li key={id} title={isWon ? name : how} data-won={isWon || undefined}>
                <BadgeMark id={id} isWon={isWon} />
                {name}
              </li>
            )
          })}
        </ul>
      </section>
      {recent.length > 0 && (
        <section className={styles.part}>
          <h2>Your latest</h2>
          <ul>
            {recent.map(({ txid, word }) => (
              <li key={txid} className={styles.latest}>
                <b>{word}</b>
                <Button
                  kind="quiet"
                  title="See it on the block explorer"
                  onClick={() => openExternalUrl(explorerTxUrl(txid))}
                >
                  {shortMiddle(txid, 10, 6)}
                </Button>
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  )
}
