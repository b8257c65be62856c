/*
 * Runs two slow tasks through the desk, each under its own name. The buttons and panels compare
 * that name with running, so the active task shows its progress while the other button is
 * disabled. Both tasks hand the new wallet state to onState and return the text that tells the
 * user how it went.
 */
import { Failure } from '#common/errors.ts'
import { counted } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { TaskPanel } from '#ui/reading/task-panel.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'
import styles from './settings.module.css'

/** Starts slow searches for addresses and assets that the usual reading misses. */
export function Rescans({ desk }: { desk: Desk }) {
  const { state, busy, running, perform, onState } = desk
  const rescan = () =>
    perform('rescan', async () => {
      // Only recovery phrases are scanned, one after another. A scan that fails ends the loop and
      // the task.
      for (const { id, kind } of state.sources) if (kind === 'mnemonic') await window.quenrix.wallet.rescan(id)
      // Read once after the loop, so that the state includes what all the scans changed.
      onState(await window.quenrix.wallet.state())
      return 'Every wallet was scanned. What was found is being read now.'
    })
  const deepScan = () =>
    perform('deep scan', async () => {
      const { scanned, found, added, truncated, ...now } = await window.quenrix.wallet.deepScan()
      onState(now.state)
      const isWhole = truncated.length === 0
      // Nothing read is a failure only if some history was cut off. With 0 scanned and one
      // truncated entry this throws; with 0 scanned and none truncated, the text truthfully says
      // that 0 transactions were read.
      if (scanned === 0 && !isWhole) throw new Failure('busy', 'Your history could not be read. Scan again later.')
      const text = `Deep scan read ${counted(scanned, 'transaction')} and found ${counted(found, 'Sigil asset')}, ${added} new.`
      return isWhole ? text : `${text} Some of your history was not read: scan again later.`
    })
  return (
    <Block
      title="Scans"
      hint="A deep scan reads every transaction your addresses have ever been part of and decodes each output directly, rather than asking an indexer. It is the only way to find Sigil assets, which use non-standard scripts and are invisible to balance lookups. Slow, and worth running once per wallet."
    >
      <div className={styles.row}>
        <Button busy={running === 'rescan'} disabled={busy && running !== 'rescan'} onClick={rescan}>
          {running === 'rescan' ? 'Scanning…' : 'Rescan every wallet'}
        </Button>
        <Button busy={running === 'deep scan'} disabled={busy && running !== 'deep scan'} onClick={deepScan}>
          {running === 'deep scan' ? 'Working…' : 'Deep scan for hidden assets'}
        </Button>
      </div>
      {running === 'rescan' && <TaskPanel title="Looking for used addresses" />}
      {running === 'deep scan' && <TaskPanel title="Reading every transaction" hint="This can take a few minutes." />}
    </Block>
  )
}
