/*
 * Lists the versions of the mind in the order in which they arrive, each with its age, reason and
 * link to the chain. Any version but the current one can be put back; the parent does the work and
 * sets `busy`, which disables the buttons meanwhile.
 */
import { Button } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import type { Dash } from '../core/dash.ts'
import styles from './brain.module.css'
import { OnChain } from './on-chain.tsx'
import { sinceText } from './texts.ts'

interface VersionsProps {
  dash: Dash
  busy: boolean
  onPutBack: (v: number) => void
}

export const Versions = ({ dash, busy, onPutBack }: VersionsProps) => (
  <Card aria-label="Versions">
    <h2>Versions</h2>
    <ol className={styles.rows}>
      {dash.versions.map(({ v, t, why, txid }) => (
        <li key={v}>
          <span>
            <b>{v}</b> {sinceText(t)}
            <small>
              {why || '—'} <OnChain txid={txid} />
            </small>
          </span>
          {v !== dash.v && (
            <Button disabled={busy} onClick={() => onPutBack(v)}>
              Put back
            </Button>
          )}
        </li>
      ))}
    </ol>
  </Card>
)
