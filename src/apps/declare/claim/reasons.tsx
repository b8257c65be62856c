/*
 * Lays out lists of reasons as named columns and hides the author of each anonymous one. The
 * `anon` flag decides that, even if the reason still carries a person.
 */
import { labelOf, type Reason } from '../claims.ts'
import shared from '../declare.module.css'
import { Proofs } from '../proofs/proofs.tsx'
import { Who } from '../who.tsx'
import styles from './claim.module.css'

/** The reasons of both sides, next to each other; nothing if there are none. */
export function ReasonColumns({ columns }: { columns: Readonly<Record<string, readonly Reason[]>> }) {
  // Entries keep the order in which the caller wrote the keys, so the first key is the first
  // column.
  const sides = Object.entries(columns)
  // One empty side is not enough to hide the columns: it still shows its heading above an empty
  // list.
  if (sides.every(([, reasons]) => reasons.length === 0)) return null
  return (
    <div className={styles.reasons}>
      {sides.map(([name, reasons]) => (
        <section key={name} aria-label={name}>
          <h3 className={shared.minor}>{name}</h3>
          <ul>
            {reasons.map((reason) => (
              <li key={reason.txid}>
                <Who person={reason.anon ? null : reason.who} size={24} />
                <div>
                  <b>{reason.anon ? 'Anonymous' : labelOf(reason.who)}</b>
                  <p className={shared.said}>{reason.body}</p>
                  <Proofs proofs={reason.proofs} owner={reason.anon ? 'whoever wrote this' : labelOf(reason.who)} />
                </div>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  )
}
