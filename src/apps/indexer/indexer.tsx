// Quelvistor: a window for looking into the network's index of records.
import { useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './indexer.module.css'
import {
  type Found,
  find,
  hasWords,
  type IndexedRow,
  indented,
  readIndexer,
  runsOf,
  shortOf,
  summaryOf,
} from './indexer.ts'

const EVERY_MS = 15_000

export default function Indexer() {
  const index = useRead('index', readIndexer, { every: EVERY_MS })
  const [typed, setTyped] = useState('')
  const [found, setFound] = useState<Found | null>(null)
  const [opened, setOpened] = useState<IndexedRow | null>(null)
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
                {counted(records, 'record')}, up to block {groupDigits(latestBlock)}
              </p>
              <Rows label="The newest records">
                {runsOf(rows).map((run) => (
                  <Run key={run.at(-1)?.id} run={run} onOpen={setOpened} />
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
      {opened && <OpenRecord row={opened} onClose={() => setOpened(null)} />}
    </>
  )
}

interface RunProps {
  run: readonly IndexedRow[]
  onOpen: (row: IndexedRow) => void
}

/** One record, or a row that unfolds into several records of the same kind. */
function Run({ run, onOpen }: RunProps) {
  const [isOpen, setOpen] = useState(false)
  const [first] = run
  if (!first) return null
  if (run.length === 1) return <Record row={first} onOpen={onOpen} />
  return (
    <>
      <Row
        open={isOpen}
        title={<code className={styles.kind}>{first.tag}</code>}
        line={`${run.length} records`}
        side={<small>{blockText(first)}</small>}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen && run.map((row) => <Record key={row.id} row={row} onOpen={onOpen} />)}
    </>
  )
}

/** A record, titled with the words that somebody wrote in it, or with its kind if there are none. */
function Record({ row, onOpen }: { row: IndexedRow; onOpen: RunProps['onOpen'] }) {
  const isSaid = hasWords(row)
  return (
    <Row
      title={isSaid ? summaryOf(row) : <code className={styles.kind}>{row.tag}</code>}
      line={isSaid && <code>{row.tag}</code>}
      side={<small>{blockText(row)}</small>}
      onPress={() => onOpen(row)}
    />
  )
}

const blockText = ({ height }: IndexedRow): string => (height === null ? 'unconfirmed' : `block ${groupDigits(height)}`)

function OpenRecord({ row, onClose }: { row: IndexedRow; onClose: () => void }) {
  const { tag, txid, record } = row
  return (
    <Sheet wide title={summaryOf(row) || tag} onClose={onClose}>
      <Facts
        rows={{
          Kind: <code>{tag}</code>,
          Written: blockText(row),
          Transaction: (
            <span className={styles.id}>
              <code>{shortOf(txid)}</code> <CopyButton text={txid}>Copy</CopyButton>
            </span>
          ),
        }}
      />
      <pre className={styles.body}>{indented(record)}</pre>
    </Sheet>
  )
}
