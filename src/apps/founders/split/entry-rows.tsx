import type { ReactNode } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { Button } from '#ui/controls/button.tsx'
import type { EntryView } from './entries.ts'
import styles from './split.module.css'
import type { Books } from './use-books.ts'

export const TxLink = ({ txid, letters = 8 }: { txid: string; letters?: number }) => (
  <a href={explorerTxUrl(txid)} target="_blank" rel="noreferrer">
    {txid.slice(0, letters)}…
  </a>
)

interface EntryRowProps {
  id: string
  view: EntryView
  title: string
  line: ReactNode
  color: string
  books: Books
  /** The start of the paths for confirming and removing the entry: "/admin/founders/move". */
  path: string
  /** The text of the button that confirms the entry. */
  yes: string
}

/** One entry in the books, with the buttons for what may be done about it. */
export function EntryRow({ id, view, title, line, color, books, path, yes }: EntryRowProps) {
  const button = (word: string, step: 'confirm' | 'remove') => {
    const key = `${step}${id}`
    return (
      <Button
        busy={books.busy === key}
        disabled={books.busy !== null}
        onClick={() => void books.ask(key, `${path}/${step}`, { id })}
      >
        {word}
      </Button>
    )
  }
  return (
    <li className={styles.entry} data-state={view.state} style={{ borderColor: color }}>
      <span>
        <b>{title}</b>
        <small>{line}</small>
        <small className={styles.status}>{view.status}</small>
      </span>
      {view.canConfirm && button(yes, 'confirm')}
      {view.canRemove && button('Take it back', 'remove')}
    </li>
  )
}
