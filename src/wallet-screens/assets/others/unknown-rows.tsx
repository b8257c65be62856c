/*
 * Lists outputs whose content is not known and lets the user ask for their scripts to be read. The
 * component keeps no state: the button calls `onIdentify`, and the results come back through
 * `identified`, which is laid over `outputs` row by row. `busy` and `error` tell how that reading
 * goes.
 */
import { Fragment } from 'react'
import { counted } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { UnknownOutput } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import type { WalletLook } from '../wallets.ts'
import styles from './others.module.css'
import { WalletMark } from './wallet-mark.tsx'

/**
 * Caps the rows, not the count in the notice: with 75 outputs the title says 75 and the first 60
 * are drawn.
 */
const SHOWN = 60

interface UnknownRowsProps {
  outputs: readonly UnknownOutput[]
  /** The outputs that were identified, by outpoint. */
  identified: ReadonlyMap<string, UnknownOutput>
  busy: boolean
  error: string | null
  onIdentify: () => void
  wallets: WalletLook
}

/** Lists outputs of unknown content, with a button to identify them. */
export function UnknownRows({ outputs, identified, busy, error, onIdentify, wallets }: UnknownRowsProps) {
  // Leaves before the button and the error line, as there is nothing to identify.
  if (outputs.length === 0)
    return <Empty title="Nothing unidentified" text="Every asset Quenrix found was recognized." />
  return (
    <>
      <Notice title={`${counted(outputs.length, 'output')} Quenrix cannot name yet.`}>
        One-satoshi outputs holding something no indexer tracks. They are protected from being spent either way. Read
        their scripts to find out what they are.
      </Notice>
      <Button busy={busy} onClick={onIdentify}>
        {busy ? 'Reading scripts…' : 'Identify these'}
      </Button>
      <ErrorLine text={error} />
      <Rows label="Unidentified">
        {outputs.slice(0, SHOWN).map(({ outpoint, address, sourceId, ...output }) => {
          // Undefined until this output has been identified; the row then falls back to what the
          // output itself carries.
          const found = identified.get(outpoint)
          // The identified script wins over the output's own. If neither exists, the script line
          // and its copy button are left out.
          const script = found?.script ?? output.script
          return (
            <Fragment key={outpoint}>
              <Row
                picture={<WalletMark colour={wallets.colourOf(sourceId)} />}
                title={shortMiddle(outpoint, 12, 8)}
                line={
                  <>
                    {wallets.nameOf(sourceId)} · {shortMiddle(address, 8, 6)}
                    <i className={`${styles.tag} ${styles.guess}`}>{found?.guess ?? output.guess ?? 'Unread'}</i>
                  </>
                }
              />
              {script && (
                <li className={styles.script}>
                  <code>{script}</code>
                  <CopyButton text={script}>Copy script</CopyButton>
                </li>
              )}
            </Fragment>
          )
        })}
      </Rows>
    </>
  )
}
