// The hunt: what is still hidden, who has found what, and a form for those who may hide prizes.
import { useState } from 'react'
import { Failure, messageOf } from '#common/errors.ts'
import { allOf, anything, as, listOf, number, or, orNull, type Read, readAs, record, text, yes } from '#common/shape.ts'
import { sessionReply } from '#people/reader/session.ts'
import { bodyOf, readAnswer } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { personName } from '../rooms/people.ts'
import { CLUE_LENGTH, hidePrize } from './hide-prize.ts'
import styles from './hunt-panel.module.css'

/**
 * The board keeps the order in which the reader sends the finds, so this cuts off everything after
 * the first twelve.
 */
const FOUND_SHOWN = 12
/**
 * 64 hexadecimal digits, an underscore and at least one decimal digit. The anchors refuse anything
 * around it, so the caller has to trim first.
 */
const OUTPOINT = /^[0-9a-f]{64}_\d+$/i

const Finder = record({ name: personName, number: orNull(number) })
const Open = record({ id: text, clue: text, where: or(text, '') })
const Found = record({ id: text, clue: text, finder: orNull(Finder), foundAt: number })
const HuntBoard = record({ open: as(allOf(anything), listOf(Open)), found: as(allOf(anything), listOf(Found)) })
type Finder = Read<typeof Finder>

/**
 * Whatever goes wrong in fetching, reading or checking the answer ends as the same `Failure`, so
 * the dialog has one plain sentence to show.
 */
async function readBoard(): Promise<Read<typeof HuntBoard>> {
  try {
    return bodyOf(await readAnswer(await readerFetchOnce('/api/hunt')), HuntBoard)
  } catch {
    throw new Failure('busy', 'The hunt did not answer. Try again in a moment.')
  }
}

/** Whether the network lets this player hide prizes. */
async function mayHide(): Promise<boolean> {
  const { response } = await sessionReply('/api/hunt/can-hide', {}, readerFetchOnce)
  // `readAs` giving null counts as a no, so an answer of another form never opens the form for
  // hiding.
  return readAs(record({ can: yes }), (await readAnswer(response)).body) !== null
}

/** "Ann #12", "Ann", "#12" or "someone". */
const finderLabel = (finder: Finder | null): string =>
  [finder?.name, finder?.number != null && `#${finder.number}`].filter(Boolean).join(' ') || 'someone'

/**
 * `foundAt` counts seconds but `Date` wants milliseconds: 1_772_700_000 becomes 1_772_700_000_000.
 * The day is that of the player's own time zone.
 */
const dayOf = (seconds: number): string =>
  new Date(1000 * seconds).toLocaleDateString('en-US', { month: 'short', day: 'numeric' })

interface HuntPanelProps {
  /** The name of the player's room; null if the player is in no room, where nothing can be hidden. */
  readonly place: string | null
  /**
   * A function rather than a position, because the player's place is needed when the prize is
   * hidden, not when the dialog is drawn.
   */
  readonly where: () => { x: number; y: number; z: number }
  readonly onClose: () => void
}

export function HuntPanel({ place, where, onClose }: HuntPanelProps) {
  // A board with two empty lists still counts as an answer, so that `Board` itself can say that
  // nothing is hidden.
  const board = useRead('board', readBoard, { isEmpty: () => false })
  // Until the answer comes, and also if the question fails, `can` is false. The player then just
  // sees no form, and the board is shown as usual.
  const { data: can = false } = useRead('can', () => mayHide().catch(() => false))
  return (
    <Dialog title="The hunt" onClose={onClose}>
      <p className={styles.note}>
        Prizes are hidden in the Ravid, rur Idezo and the halls inside buildings. Come within sight of one and it shows;
        walk into it and it is yours, if you are the first.
      </p>
      <ErrorLine text={board.error} />
      {board.state === 'loading' && <Spinner label="Asking the network…" />}
      {board.data && <Board {...board.data} />}
      {can && place !== null && <Hide place={place} where={where} onHidden={board.again} />}
    </Dialog>
  )
}

/**
 * The first section stays even when it is empty, with a line saying so; the second is left out
 * until something has been found.
 */
const Board = ({ open, found }: Read<typeof HuntBoard>) => (
  <>
    <section>
      <h3>Still to be found</h3>
      {open.length === 0 && <p className={styles.note}>Nothing hidden right now.</p>}
      <ul className={styles.clues}>
        {open.map(({ id, clue, where }) => (
          <li key={id}>
            “{clue}” <small>{where}</small>
          </li>
        ))}
      </ul>
    </section>
    {found.length > 0 && (
      <section>
        <h3>Found</h3>
        <ul className={styles.clues}>
          {found.slice(0, FOUND_SHOWN).map(({ id, clue, finder, foundAt }) => (
            <li key={id}>
              “{clue}”{' '}
              <small>
                by {finderLabel(finder)}, {dayOf(foundAt)}
              </small>
            </li>
          ))}
        </ul>
      </section>
    )}
  </>
)

/**
 * `note` holds refusals, errors and the good news alike, so each new message replaces the one
 * before.
 */
function Hide({ place, where, onHidden }: { place: string; where: HuntPanelProps['where']; onHidden: () => void }) {
  const [clue, setClue] = useState('')
  const [picture, setPicture] = useState('')
  const [busy, setBusy] = useState(false)
  const [note, setNote] = useState('')
  const hide = async () => {
    // Pasted text may have spaces around it or capital digits: " AB…_0 " is checked and sent as
    // "ab…_0".
    const outpoint = picture.trim().toLowerCase()
    // Trimming is only for this check; `hidePrize` gets the clue as it was typed. Both checks
    // return before `busy` is set, so a refusal leaves the button usable.
    if (clue.trim() === '') return setNote('Write a clue first.')
    if (outpoint && !OUTPOINT.test(outpoint))
      return setNote('A picture is an outpoint on chain, like <txid>_0, or leave it empty.')
    setBusy(true)
    setNote('')
    try {
      // `where()` is called here, at the moment of hiding. An empty picture is passed as
      // undefined, not as an empty string.
      await hidePrize({ place, ...where(), clue, picture: outpoint || undefined })
      // Reached only if `hidePrize` succeeded. After a failure the clue and the picture stay in
      // their boxes, ready for another try.
      setClue('')
      setPicture('')
      setNote('Hidden right where you stand. Its record is going on chain; where it is stays a secret.')
      // The panel passes `board.again` here, so the list is read anew after a prize has been
      // hidden.
      onHidden()
    } catch (error) {
      setNote(messageOf(error))
    } finally {
      // Runs after success and failure alike; otherwise one failed attempt would leave the button
      // busy.
      setBusy(false)
    }
  }
  return (
    <section className={styles.hide}>
      <h3>Hide a prize where you stand</h3>
      <TextBox
        label="The clue"
        hideLabel
        rows={2}
        maxLength={CLUE_LENGTH}
        placeholder="A clue for the hunters"
        value={clue}
        onChange={setClue}
      />
      <Field
        label="A picture on chain, optional"
        hideLabel
        spellCheck={false}
        placeholder="A picture on chain (optional): <txid>_0"
        value={picture}
        onChange={setPicture}
      />
      <Button kind="main" busy={busy} onClick={hide}>
        {busy ? 'Hiding…' : 'Hide it here'}
      </Button>
      <p role="status" className={styles.note}>
        {note}
      </p>
    </section>
  )
}
