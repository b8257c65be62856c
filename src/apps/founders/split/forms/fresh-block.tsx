/*
 * Shows the offer that `freshView` describes and sends the viewer's answer through `books`.
 * Starting takes two presses, while taking an offer back or refusing it takes one. The wording and
 * the available buttons come from the view, so this component only adds the armed and busy states.
 */
import type { MouseEvent } from 'react'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import { ErrorLine } from '#ui/notice.tsx'
import { freshView } from '../entries.ts'
import type { SplitRecord, Viewer } from '../record.ts'
import styles from '../split.module.css'
import type { Books } from '../use-books.ts'

/** Lets the founders start the on-chain count again at zero. It only happens once both have pressed the button. */
export function FreshBlock({ split, viewer, books }: { split: SplitRecord; viewer: Viewer; books: Books }) {
  const view = freshView(split, viewer)
  // State and sums make up the key, so it changes when the offer does. The hook has to stay above
  // the early return, because React needs the same hooks in every render.
  const { isArmed, press, disarm } = useSecondPress(JSON.stringify([view?.state, view?.sees]))
  if (!view) return null
  const { title, lines, drops, button, confirm, back, sees } = view
  const isBusy = books.busy !== null
  // The prefix check below covers both actions of this block, `fresh` and `fresh-back`, and leaves
  // out errors of other forms that share `books`.
  const { error } = books
  const start = (event: MouseEvent) => {
    // `sees` goes along with the request, so it carries the very sums that the viewer was shown.
    if (press(event)) void books.ask('fresh', '/admin/founders/fresh', { sees })
  }
  return (
    <fieldset className={styles.form} aria-label="Start the on-chain count fresh">
      <h3>{title}</h3>
      {lines.map((line) => (
        <p key={line}>{line}</p>
      ))}
      {drops && (
        <p>
          <b>{drops}</b>
        </p>
      )}
      <ErrorLine text={error?.key.startsWith('fresh') ? error.text : null} />
      <Buttons>
        {button && (
          <Button kind={isArmed ? 'danger' : 'plain'} busy={books.busy === 'fresh'} disabled={isBusy} onClick={start}>
            {isArmed ? confirm : button}
          </Button>
        )}
        {isArmed && (
          <Button disabled={isBusy} onClick={disarm}>
            Not now
          </Button>
        )}
        {back && !isArmed && (
          <Button
            busy={books.busy === 'fresh-back'}
            disabled={isBusy}
            onClick={() => void books.ask('fresh-back', '/admin/founders/fresh', { back: true })}
          >
            {back}
          </Button>
        )}
      </Buttons>
    </fieldset>
  )
}
