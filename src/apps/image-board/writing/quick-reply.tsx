// The box for writing: a tray at the bottom that can be folded away.
import { useState } from 'react'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { PillSelect } from '#ui/controls/pill-select.tsx'
import { Icon } from '#ui/icon.tsx'
import { NAME_MAX, usePostingIdentity } from '../identity.ts'
import styles from '../image-board.module.css'
import type { Draft } from '../say.ts'

interface QuickReplyProps {
  /** "Reply to No.4821", "New thread on /out/". */
  title: string
  /** Whether a picture is required, as for a new thread. */
  needsPicture: boolean
  /**
   * Belongs to the caller. The box shows it and reports edits, but keeps no copy.
   */
  draft: Draft
  /**
   * Gets only the fields that change, so the caller has to merge them into the draft. A chosen
   * file comes as { file, piece: null }, which makes it replace a piece picked from the library.
   */
  change: (fields: Partial<Draft>) => void
  /**
   * If there are none, the choice of a flag is left out.
   */
  flags: readonly { code: string; name: string }[]
  /**
   * Used where the user has typed no name: as the placeholder of the field and in the line
   * "posting as". It may be empty; the texts are then "your name" and "you".
   */
  walletName: string
  /** The current step of posting, as a text; null if nothing is being posted. */
  step: string | null
  onPost: () => void
  onLibrary: () => void
  /**
   * Called by the close button and by the Escape key.
   */
  onClose: () => void
}

/**
 * Draws the box from the caller's draft and step. Two things do not come from the caller: whether
 * the box is folded, which is kept here, and the identity, which comes from the same hook that the
 * settings use.
 */
export function QuickReply(props: QuickReplyProps) {
  const { title, needsPicture, draft, change, flags, walletName, step } = props
  // Folding removes everything below the header. The text is not lost, because it lives in the
  // caller's draft.
  const [folded, fold] = useState(false)
  // Each change passes a whole identity, with the old fields spread first, so that changing the
  // flag does not drop the name.
  const [identity, setIdentity] = usePostingIdentity()
  const { anon, name, flag } = identity
  const hasPicture = draft.file !== null || draft.piece !== null
  // Disables the button. A comment "hi" without a picture is enough for a reply but not for a new
  // thread, where only the picture counts. A comment of nothing but spaces is no comment, and
  // options alone are not enough either.
  const isEmpty = needsPicture ? !hasPicture : !hasPicture && !draft.comment.trim()
  // Undefined if no flag in the list has the saved code; the line at the bottom then names no
  // flag.
  const chosen = flags.find(({ code }) => code === flag)
  // Only for the line "posting as". With an empty name and the wallet name "Tea" it is "Tea"; if
  // the user is anonymous, a typed name is ignored.
  const who = anon ? 'Anonymous' : name || walletName || 'you'
  return (
    <section
      className={styles.quick}
      aria-label={title}
      onKeyDown={({ key }) => {
        // Key presses bubble up from the fields, so Escape also closes the box while the user is
        // typing.
        if (key === 'Escape') props.onClose()
      }}
    >
      <header>
        <b>{title}</b>
        <IconButton label={folded ? 'Unfold it' : 'Fold it away'} aria-expanded={!folded} onClick={() => fold(!folded)}>
          <Icon name={folded ? 'add' : 'minimize'} size={18} />
        </IconButton>
        <IconButton label="Close it" onClick={props.onClose}>
          <Icon name="close" size={18} />
        </IconButton>
      </header>
      {!folded && (
        <>
          <div className={styles.line}>
            <Check label="Anonymous" checked={anon} onChange={(next) => setIdentity({ ...identity, anon: next })} />
            {flags.length > 0 && (
              <PillSelect
                label="Your flag, anonymous or not"
                options={[['', 'No flag'], ...flags.map((one) => [one.code, one.name] as const)]}
                value={flag}
                onChange={(next) => setIdentity({ ...identity, flag: next })}
              />
            )}
          </div>
          {!anon && (
            <Field
              hideLabel
              label="Name"
              maxLength={NAME_MAX}
              placeholder={walletName || 'your name'}
              value={name}
              onChange={(name) => setIdentity({ ...identity, name })}
            />
          )}
          <TextBox
            hideLabel
            focused
            label="Comment"
            placeholder="Comment"
            value={draft.comment}
            onChange={(comment) => change({ comment })}
          />
          <Field
            hideLabel
            label="Options"
            placeholder="Options (sage)"
            value={draft.options}
            onChange={(options) => change({ options })}
          />
          {draft.file && !anon && (
            <Field
              hideLabel
              label="Tags"
              placeholder="tags, so it can be found again (comma separated)"
              value={draft.tags}
              onChange={(tags) => change({ tags })}
            />
          )}
          <div className={styles.line}>
            <FileButton small accept="image/*" onFile={(file) => change({ file, piece: null })}>
              <Icon name="picture" size={16} />
              {draft.file ? draft.file.name.slice(0, 16) : 'Choose file'}
            </FileButton>
            <Pill onClick={props.onLibrary}>Library</Pill>
            {draft.piece && <small>Library piece attached</small>}
            <Button kind="main" busy={step !== null} disabled={isEmpty} onClick={props.onPost}>
              {step ?? (needsPicture ? 'Post thread' : 'Post')}
            </Button>
          </div>
          <small>
            posting as {who}
            {chosen && ` · ${chosen.name}`}
            {needsPicture && !hasPicture && ' · a new thread needs a picture'}
          </small>
        </>
      )}
    </section>
  )
}
