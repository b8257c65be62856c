/*
 * Draws the panel that lets a computer store network records for pay. The desktop host decides
 * which view appears: without a node there is just an explanation, with one there are a switch, a
 * choice of disk space and live figures. Readings come through `useHostState` and are null until
 * the first arrives, so the parts that use them have a form for that time. Clicks don't alter the
 * view directly: they send a change to the node, and the state it answers with redraws the panel.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { desktopHost, type NodeStats, type StorageNode } from '#people/desktop-host.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { Dials } from './dials.tsx'
import styles from './node.module.css'
import { useHostState } from './use-host-state.ts'

/**
 * The keys are gigabytes as text. The panel turns `diskGB` into text to find the chosen entry, and
 * the picked key back into a number for the node: 5 selects "5", and picking "20" sends 20.
 */
const SPACES = { '1': '1 GB', '2': '2 GB', '5': '5 GB', '20': '20 GB' }
const STATES: Readonly<Record<string, string>> = { running: 'Running', starting: 'Starting…', resting: 'Resting' }

function statusOf(stats: NodeStats | null): string {
  // No reading yet is not the same as off, so it gets a text of its own.
  if (!stats) return '…'
  // `state` counts only while the node is on. A state that is not in the table, such as "trouble",
  // reads "Trouble".
  return stats.on ? (STATES[stats.state] ?? 'Trouble') : 'Off'
}

/** A node that keeps the network's records. Where none can run, as on a phone, this only explains what a node does. */
export function StorageNodePanel({ payTo }: { payTo: string }) {
  const { node } = desktopHost()
  // `Running` is a component of its own because it calls a hook, and hooks must not be called on
  // some renders and skipped on others.
  if (node) return <Running node={node} payTo={payTo} />
  return (
    <section className={styles.section}>
      <h2>Run a node</h2>
      <p>
        Run a node from Quenrix on a computer. It is not mining: it keeps copies of the network's records and proves it
        keeps them, and pays you in sats.
      </p>
    </section>
  )
}

function Running({ node, payTo }: { node: StorageNode; payTo: string }) {
  // `onStats` is handed over as a bare function and called without `node` in front, so it must not
  // rely on `this`.
  const { state: stats, error, change } = useHostState(node, node.onStats, payTo)
  // Shows a dash until there is a reading, so that an unknown figure is not mistaken for 0.
  const of = (shown: (stats: NodeStats) => string) => (stats ? shown(stats) : '—')
  // Undefined while the node is off, which hides the bar. The bar also needs a total above 0,
  // since its percentage divides by it.
  const progress = stats?.on ? stats.progress : undefined
  return (
    <section className={styles.section}>
      <header>
        <h2>Run a node</h2>
        <Button disabled={!stats || !payTo} onClick={() => change({ on: !stats?.on })}>
          {stats?.on ? 'Turn the node off' : 'Turn the node on'}
        </Button>
      </header>
      <p className={styles.hint}>
        A node is not mining, and needs no mining machine. This computer keeps copies of the network's records (Dravo's
        pages, the sites on chain), fetches what the network asks for, and proves it keeps them. Paid in sats to this
        wallet.
      </p>
      <small>Space it may use</small>
      <Choices
        label="Space it may use"
        options={SPACES}
        value={String(stats?.diskGB ?? '') as keyof typeof SPACES}
        onChange={(gigabytes) => change({ diskGB: Number(gigabytes) })}
      />
      {!payTo && <p>Unlock the wallet first, so the node knows where to be paid.</p>}
      <Dials
        goodRow={stats?.on && stats.state === 'running' ? 'Node' : undefined}
        rows={{
          Node: statusOf(stats),
          'Records kept': of(({ kept, keptMB }) => `${groupDigits(kept)} (${groupDigits(keptMB)} MB)`),
          Fetched: of(({ fetched }) => groupDigits(fetched)),
          Proofs: of(({ proofs }) => groupDigits(proofs)),
          Earned: of(({ credit, paid }) => `${groupDigits(credit + paid)} sats`),
        }}
      />
      {progress && progress.of > 0 && (
        <div>
          <small>
            The network's records: {groupDigits(progress.done)} of {groupDigits(progress.of)}
          </small>
          <ProgressBar label="The network's records" value={(progress.done / progress.of) * 100} />
        </div>
      )}
      {stats?.note && <p className={stats.state === 'trouble' ? styles.bad : styles.hint}>{stats.note}</p>}
      <ErrorLine text={error} />
      {stats && stats.paid > 0 && (
        <p className={styles.hint}>
          Paid so far: {groupDigits(stats.paid)} sats. What it has earned since goes out with the network's next payout
          to nodes (every six hours).
        </p>
      )}
    </section>
  )
}
