/*
 * Shows what a miner has to enter in a machine, how the machines at this wallet's address are
 * doing, and how the whole pool is doing. All figures come in as props from the page, which reads
 * them again and again; nothing here asks the network. The only state is the name of the machine,
 * which is kept in storage. Each part copes with a pool or miner of null, so the settings can be
 * copied before the first answer.
 */
import { useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Details } from '#ui/lists/details.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Dials } from './dials.tsx'
import styles from './node.module.css'
import type { Miner, Pool } from './pool.ts'
import { bsv, dateText, rigName, shareOfMiner, shareText, speed } from './texts.ts'

/**
 * The storage key of the machine's name. Under another key, the names that people have already
 * chosen would no longer be found.
 */
const RIG = 'crask.rig'
/**
 * Serves as the first value, as the placeholder, and as the name in the worker line while the
 * field is empty.
 */
const FIRST_RIG = 'rig1'
/**
 * The pool's port, used unless the network names another one, and the miners' password, which is the same for
 * everybody.
 */
const POOL_PORT = 3333
const PASSWORD = 'x'

const defaultPool = () => `stratum+tcp://${new URL(hosts.reader).hostname}:${POOL_PORT}`

/**
 * The label is used twice: as the caption, and in small letters to tell screen readers which of
 * the copy buttons this is.
 */
const CopyField = ({ label, value }: { label: string; value: string }) => (
  <div className={styles.copy}>
    <span>
      <small>{label}</small>
      <code>{value}</code>
    </span>
    <CopyButton kind="quiet" text={value} aria-label={`Copy ${label.toLowerCase()}`} />
  </div>
)

interface MiningProps {
  /**
   * Null until the first good answer. Later failures leave the old figures in place, so a pool or
   * miner can be set while failed is true.
   */
  pool: Pool | null
  miner: Miner | null
  /** Whether the last request for the pool or the machines failed. */
  failed: boolean
  /**
   * The address that the work is credited to, and the first half of the worker name. It is empty
   * while no address is known, and then a hint replaces the worker line, so that nobody copies a
   * name without an address.
   */
  payTo: string
}

export const Mining = ({ pool, miner, failed, payTo }: MiningProps) => (
  <>
    <PointHere pool={pool} payTo={payTo} />
    <Machines miner={miner} failed={failed} />
    <ThePool pool={pool} />
  </>
)

function PointHere({ pool, payTo }: Pick<MiningProps, 'pool' | 'payTo'>) {
  // Only a missing entry is replaced here. A stored empty name stays empty, and the worker line
  // puts "rig1" in its place.
  const [rig, setRig] = useState(readStored(RIG) ?? FIRST_RIG)
  const name = (typed: string) => {
    // The name is tidied at each keystroke, before it is shown or stored, so the field, the
    // storage and the worker line agree: "my rig #1!" becomes "myrig1". An empty result is let
    // through, or the field could not be cleared to type a new name.
    const next = rigName(typed)
    setRig(next)
    writeStored(RIG, next)
  }
  return (
    <Card>
      <h2>Point a mining machine here</h2>
      <div>
        <CopyField label="Pool" value={pool?.url ?? defaultPool()} />
        {payTo ? (
          <CopyField label="Worker" value={`${payTo}.${rig || FIRST_RIG}`} />
        ) : (
          <p className={styles.hint}>Unlock the wallet to see the address you are paid at.</p>
        )}
      </div>
      <Details>
        <div className={styles.more}>
          <p>
            For BSV mining machines (SHA-256 ASICs). A computer or a phone can't mine BSV usefully: the network is
            hundreds of PH/s of these machines.
          </p>
          <Field
            label="Machine"
            aria-label="a name for the machine"
            hint="a name for each machine, so you can tell them apart"
            placeholder={FIRST_RIG}
            value={rig}
            onChange={name}
          />
          <CopyField label="Password" value={PASSWORD} />
          <p>{shareOfMiner(pool)}</p>
        </div>
      </Details>
    </Card>
  )
}

/**
 * Shows a payout's transaction in the explorer, so the user can compare the amount with the chain.
 */
const openTxPage = (txid: string) => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)

/**
 * The failure is told only while there is no miner at all; once figures have been read, they stay
 * on show without that line. A miner with an empty list is a different case: the network answered,
 * but no machine is known at this address. An estimate of 0 for the time since the last payout is
 * shown as a dash.
 */
const Machines = ({ miner, failed }: Pick<MiningProps, 'miner' | 'failed'>) => (
  <>
    <Card>
      <h2>Your machines</h2>
      {!miner && <p className={styles.hint}>{failed ? 'The network did not answer.' : 'Asking the network…'}</p>}
      {miner?.machines.length === 0 && <p className={styles.hint}>No machine has mined with this address yet.</p>}
      <ul className={styles.machines}>
        {miner?.machines.map(({ worker, online, hashrate, lastShare, accepted, rejected }) => (
          <li key={worker} className={online ? styles.lit : undefined}>
            <span>
              <b>{worker}</b>
              <small>
                last share {shareText(lastShare)} · {groupDigits(accepted)} accepted
                {rejected > 0 && ` · ${groupDigits(rejected)} refused`}
              </small>
            </span>
            {online ? <b>{speed(hashrate)}</b> : <small>offline</small>}
          </li>
        ))}
      </ul>
    </Card>
    {miner && (
      <>
        <Dials
          rows={{
            'Mining now': speed(miner.hashrate),
            'Since the last payout': miner.sinceLastRound.estimate ? `≈ ${bsv(miner.sinceLastRound.estimate)}` : '—',
            'Waiting to be paid': bsv(miner.owed),
            'Paid so far': bsv(miner.paid),
          }}
        />
        {miner.payouts.map(({ at, amount, txid }) => (
          <button
            key={txid}
            type="button"
            className={styles.payout}
            title="see it on chain"
            onClick={() => openTxPage(txid)}
          >
            <span>{dateText(at)}</span>
            <b>{bsv(amount)}</b>
          </button>
        ))}
        <p className={styles.hint}>
          The estimate is what the shares should be worth; what is paid is what Kryptex actually paid for them.
        </p>
      </>
    )}
  </>
)

/**
 * The card is drawn even without a pool: the figures become dashes, the next payout is left out,
 * and the address gives way to plain words.
 */
function ThePool({ pool }: { pool: Pool | null }) {
  // Runs the given function only if there is a pool, so each row can take its fields apart without
  // a check of its own.
  const of = (shown: (pool: Pool) => string) => (pool ? shown(pool) : '—')
  const address = pool?.poolAddress
  return (
    <Card>
      <h2>The pool</h2>
      <Dials
        rows={{
          Miners: of(({ miners }) => groupDigits(miners)),
          Machines: of(({ machines }) => groupDigits(machines)),
          Hashrate: of(({ hashrate }) => speed(hashrate)),
          'Paid out': of(({ paid }) => bsv(paid.sats)),
        }}
      />
      <p className={styles.hint}>
        Last payout {dateText(pool?.lastRound)}
        {pool?.nextRound && `, next around ${dateText(pool.nextRound)}`}. Kryptex pays the network at{' '}
        {address ? (
          <button
            type="button"
            className={styles.link}
            onClick={() => openExternalUrl(`${hosts.explorerPages}/address/${address}`)}
          >
            {address}
          </button>
        ) : (
          'its pool address'
        )}
        , and every payout is one transaction from there, so anyone can check both.
      </p>
    </Card>
  )
}
