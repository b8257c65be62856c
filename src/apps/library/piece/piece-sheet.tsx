/*
 * Lays out the sheet of one piece: the viewer, its facts and tags, notices about whether it is
 * real or ready to use, the actions, and the forms for its name and folder. Most changes go up
 * through callbacks to the page, which owns the state, but a rename is written to the library's
 * folder data right here. Parts with state of their own are keyed, so that what was typed or
 * loaded for one piece does not stay for the next.
 */
import { useState } from 'react'
import { formatBytes } from '#common/texts/file-size.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { namePiece, useLibraryTree } from '../data/folders.ts'
import type { LibraryItem } from '../data/items.ts'
import type { Doing } from '../data/news.ts'
import { isProblem, type PieceVerdict } from '../data/use-verdicts.ts'
import { editionText } from '../grid/piece-card.tsx'
import { FolderName } from '../shelves/folder-name.tsx'
import { FolderSelect } from '../shelves/folder-select.tsx'
import { PieceActions } from './actions.tsx'
import styles from './piece.module.css'
import { PieceViewer } from './piece-viewer.tsx'

interface PieceSheetProps {
  item: LibraryItem
  verdict: PieceVerdict | undefined
  work: Doing
  /** The folder whose name is being typed. */
  renaming: string | null
  /**
   * Null ends the renaming.
   */
  onRename: (folder: string | null) => void
  /**
   * An id moves the piece into that folder, null takes it out of the folders, and isNew asks for a
   * new folder to be made for it.
   */
  onPut: (folder: string | null | { isNew: true }) => void
  onTag: (tag: string) => void
  /**
   * Asks for the question about burning. The sheet itself burns nothing.
   */
  onBurn: () => void
  /**
   * Called when the piece was sent or put up for sale, or when its video opens in the Player. The sheet then closes.
   */
  onDone: () => void
}

/** One piece: what it shows, what is known about it, and what can be done with it. */
export function PieceSheet(props: PieceSheetProps) {
  const { item, verdict, work, renaming, onRename, onPut, onTag, onBurn, onDone } = props
  // Maps the origin of a piece to the folder it is in. A piece without an entry counts as being in
  // none.
  const { put } = useLibraryTree()
  const { ordinal, fields, chainName } = item
  // Facts that are missing become false, null or undefined here and are filtered out before the
  // rest are joined with dots. The mint number is compared with null so that a number 0 would
  // still show as #0. A private image/png with mint number 7 contributes "image/png", "#7" and
  // "private", among others.
  const facts = [
    item.contentType ?? 'unknown type',
    formatBytes(item.size),
    item.collection,
    ordinal?.mintNumber != null && `#${ordinal.mintNumber}`,
    editionText(item),
    fields?.scope === 'private' && 'private',
    item.wallet && `held by ${item.wallet}`,
  ]
  // A verdict of 'real' gets the good notice, and a missing or 'unknown' one gets none. Any other
  // verdict gets the warning, but the button to burn appears only if isProblem agrees. The viewer
  // and the actions are keyed by the piece, so an address typed for one piece is gone when another
  // opens. The name form is keyed by the name, so it starts again with the new text after a
  // rename.
  return (
    <div className={styles.sheet}>
      <div className={styles.viewer}>
        <PieceViewer key={item.key} item={item} />
      </div>
      <div className={styles.about}>
        <section className={styles.name}>
          <h2>{item.name}</h2>
          <p className={styles.line}>{facts.filter(Boolean).join(' · ')}</p>
          {ordinal?.description && <p>{ordinal.description}</p>}
          {(item.tags.length > 0 || (ordinal?.attributes.length ?? 0) > 0) && (
            <div className={styles.chips}>
              {item.tags.map((tag) => (
                <Pill key={tag} onClick={() => onTag(tag)}>
                  #{tag}
                </Pill>
              ))}
              {ordinal?.attributes.map(({ name, value }) => (
                <span key={name} className={styles.line}>
                  {name} <b>{value}</b>
                </span>
              ))}
            </div>
          )}
        </section>
        {verdict?.verdict === 'real' && <Notice tone="good">the real one, as the index holds it</Notice>}
        {verdict && !['real', 'unknown'].includes(verdict.verdict) && (
          <Notice tone="warn">
            🔥 not the real one: {verdict.why || verdict.verdict}{' '}
            {isProblem(verdict) && (
              <Button kind="quiet" disabled={work.doing !== null} onClick={onBurn}>
                Burn it…
              </Button>
            )}
          </Notice>
        )}
        {item.coming && (
          <Notice>On chain now. Your wallet lists it at its next look, and then it can be sent or sold.</Notice>
        )}
        {item.indexOnly && (
          <Notice>
            The index says this is yours; your wallet has not found it yet. Refresh the wallet to send or sell it.
          </Notice>
        )}
        <PieceActions key={item.key} item={item} work={work} onDone={onDone} />
        <section className={styles.name}>
          <NameForm key={item.name} item={item} work={work} />
          <div className={styles.chips}>
            <span>Folder</span>
            <FolderSelect label="Folder" none="none" value={put[item.origin] ?? null} onChoose={onPut} />
          </div>
          <FolderName folder={renaming} onClose={() => onRename(null)} />
          {chainName && (
            <p className={styles.line}>
              On chain it is called {chainName}. Your name for it is kept with your folders.
            </p>
          )}
        </section>
        <Details>
          <p className={styles.line} title="where it is now">
            {item.key}
            {item.origin !== item.key && `  (made at ${item.origin})`}
          </p>
        </Details>
      </div>
    </div>
  )
}

/**
 * The name is the one shown now. The chainName is set when the piece also has a different name on
 * chain to return to.
 */
function NameForm({ item: { origin, name, chainName }, work }: Pick<PieceSheetProps, 'item' | 'work'>) {
  const [text, setText] = useState(name)
  // Null drops the user's own name, so that the name on chain counts again. The name is kept under
  // the origin, which does not change when the piece moves.
  const rename = (next: string | null) => {
    namePiece(origin, next)
    work.tell({ tone: 'good', text: 'Renamed.' })
  }
  return (
    <>
      <form
        className={styles.form}
        onSubmit={(event) => {
          event.preventDefault()
          // Typing the name on chain is the same as having no name of one's own. With a chainName
          // of "Owl", the text " Owl " gives null and "My owl" is stored. Without a chainName, the
          // current name takes its place in the comparison, so submitting it unchanged also gives
          // null.
          rename(text.trim() === (chainName ?? name) ? null : text)
        }}
      >
        <Field label="Name" maxLength={120} value={text} onChange={setText} />
        <Button type="submit">Rename</Button>
      </form>
      {chainName && (
        <Button kind="quiet" title={`Its name on chain: ${chainName}`} onClick={() => rename(null)}>
          Use its name on chain
        </Button>
      )}
    </>
  )
}
