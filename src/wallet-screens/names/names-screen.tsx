/*
 * Shows one pane of names at a time, under a switch that picks it. The outer component only
 * supplies a key, and the inner one holds the state. The inner one waits for the identity's
 * address, then gives the open pane the same address, version and task runner. A task that returns
 * a text raises the version a little later, and its message appears below the panes.
 */
import { useState } from 'react'
import { Choices } from '#ui/controls/choices.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { useSignerTurn } from '../profile/signed-as.ts'
import { BoardsPane } from './boards-pane.tsx'
import { DomainsPane } from './domains-pane.tsx'
import { HandlePane } from './handle-pane.tsx'
import styles from './names.module.css'
import { useNameWork } from './use-names.ts'

const PANES = { domains: '.vyk domains', handle: '$handle', boards: 'boards' } as const

interface NamesScreenProps {
  /** The kind of name that is shown first. */
  first?: keyof typeof PANES
}

/**
 * Shows the handle and the names of the active identity, and all public boards. Starts again if another identity
 * becomes active.
 */
export default function NamesScreen(props: NamesScreenProps) {
  // When this key changes, React discards the inner component with its state, so the chosen pane,
  // the address and the message all start afresh.
  return <Names key={useSignerTurn()} {...props} />
}

function Names({ first = 'domains' }: NamesScreenProps) {
  const [pane, setPane] = useState(first)
  const [version, setVersion] = useState(0)
  // The callback runs after a delay, so it adds to the latest count and not to the one it was
  // created with. Two tasks that finish close together raise the version by two.
  const work = useNameWork(() => setVersion((last) => last + 1))
  const identity = useRead('identity', () => window.quenrix.wallet.identityAddress())
  if (identity.state === 'loading') return <Spinner label="Reading your names…" />
  const address = identity.data?.address
  if (!address) return <Notice>Unlock the wallet to manage names.</Notice>

  const given = { address, version, work }
  return (
    <div className={styles.screen}>
      <Choices label="Kind of name" options={PANES} value={pane} onChange={setPane} />
      {pane === 'domains' && <DomainsPane {...given} />}
      {pane === 'handle' && <HandlePane {...given} />}
      {pane === 'boards' && <BoardsPane {...given} />}
      {work.message && (
        <div className={styles.told}>
          <Notice tone={work.message.tone}>{work.message.text}</Notice>
        </div>
      )}
    </div>
  )
}
