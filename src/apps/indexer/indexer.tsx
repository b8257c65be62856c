// Quelvistor: the window onto the network's index of records.
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { copyText } from '#ui/controls/copy-text.ts'
import { Search } from '#ui/controls/search.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './indexer.module.css'
import { type Found, find, type IndexedRow, readIndexer, shortOf, summaryOf } from './indexer.ts'

const EVERY_MS = 15_000

export default function Indexer() {
  const index = useRead('index', readIndexer, { every: EVERY_MS })
  const [typed, setTyped] = useState('')
  const [found, setFound] = useState<Found | null>(null)
  const search = useAction(async () => {
    setFound(null)
    if (typed.trim()) setFound(await find(typed.trim()))
  })
  return (
    <>
      <AppTop title="Quelvistor" />
      <Page>
        <form
          className={styles.find}
          onSubmit={(event) => {
            event.preventDefault()
            void search.run()
          }}
        >
          <Search label="a transaction, an address, a block, or a name" value={typed} onChange={setTyped} />
          <Button type="submit" kind="main" busy={search.busy}>
            Search
          </Button>
        </form>
        <ErrorLine text={search.error} onClear={search.clearError} />
        <ReadView read={index} shape="rows" empty="Nothing has been written down yet.">
          {({ records, latestBlock, rows }) => (
            <>
              <p className={styles.status}>
                {groupDigits(records)} records, up to block {groupDigits(latestBlock)}
              </p>
              <Rows label="The newest records">
                {rows.map((row) => (
                  <Record key={row.id} row={row} />
                ))}
              </Rows>
            </>
          )}
        </ReadView>
      </Page>
      {found && (
        <Sheet wide title={found.title} onClose={() => setFound(null)}>
          <pre className={styles.body}>{found.body}</pre>
        </Sheet>
      )}
    </>
  )
}

function Record({ row }: { row: IndexedRow }) {
  const [copied, setCopied] = useState(false)
  const { tag, height, txid } = row
  const summary = summaryOf(row)
  return (
    <Row
      tip="Copy"
      title={summary || tag}
      line={
        <>
          {summary !== tag && <code>{tag}</code>} <small>{copied ? 'Copied' : shortOf(txid)}</small>
        </>
      }
      side={height === null ? 'unconfirmed' : `block ${groupDigits(height)}`}
      onPress={() => void copyText(txid).then(setCopied)}
    />
  )
}
