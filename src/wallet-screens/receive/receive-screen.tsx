import { useEffect, useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { QrAddressCard } from '#ui/coins/qr-address-card.tsx'
import { useWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Select } from '#ui/controls/field.tsx'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { PaymentAnswer } from './payment-answer.tsx'
import styles from './receive.module.css'

export interface ReceiveScreenProps {
  sources: readonly PublicSource[]
  /** The wallets the shell shows. */
  selected: readonly string[]
  identitySourceId: string | undefined
  focusSourceId: string | null
  /** Change of every payment returns to the identity wallet. */
  funnel: boolean
}

/** The address to be paid at, the paymail, and payments that wait to be taken. */
export default function ReceiveScreen({
  sources,
  selected,
  identitySourceId,
  focusSourceId,
  funnel,
}: ReceiveScreenProps) {
  const identity = sources.find(({ id }) => id === identitySourceId) ?? sources.find(({ role }) => role === 'native')
  const older = sources.filter(({ id }) => selected.includes(id) && id !== identity?.id)
  const start = focusSourceId !== null && focusSourceId !== identity?.id ? focusSourceId : null
  /** An older wallet to receive into; null for the identity wallet. */
  const [olderId, setOlderId] = useState(start)
  const [olderMode, setOlderMode] = useState(start !== null)
  useEffect(() => {
    setOlderId(start)
    setOlderMode(start !== null)
  }, [start])

  const chosen = sources.find(({ id }) => olderMode && id === olderId) ?? identity ?? older[0]
  // Another wallet's address never stands under this one's name: a new question clears the old answer.
  const target = useRead(chosen?.id, async (id) => {
    // A watched wallet has no keys to make another address from, but those it watches can be paid.
    const [watched] = chosen?.kind === 'watch' ? chosen.keys : []
    return watched ? { address: watched.address, path: '' } : window.quenrix.wallet.receiveAddress(id)
  })

  if (!chosen) {
    return (
      <Notice title="No wallet available">
        Create a Quenrix identity in Settings, or turn a wallet back on in the sidebar.
      </Notice>
    )
  }
  const isIdentity = chosen.id === identity?.id
  return (
    <div className={styles.screen}>
      <section className={styles.card}>
        <h1>{isIdentity ? 'Your Quenrix address' : `Address in ${chosen.label || 'wallet'}`}</h1>
        <p className={styles.hint}>Receiving into {chosen.label || 'this wallet'}</p>
        <div className={styles.code}>
          <ReadView read={target} loading="Finding an unused address…" empty="This wallet has no address.">
            {({ address }) => <QrAddressCard what="BSV" address={address} />}
          </ReadView>
        </div>
        <p className={styles.hint}>
          {isIdentity
            ? 'This is your Quenrix address. Share it with anyone: BSV, ordinals and Glimwicks all land in this wallet.'
            : 'Anyone can send BSV or ordinals here.'}{' '}
          {target.data?.path}
          {isIdentity && funnel && ' · change from everything you send also returns here.'}
        </p>
      </section>
      {isIdentity && <OwnPaymail identity={chosen.id} />}
      <WaitingList />
      {identity && older.length > 0 && (
        <section className={styles.older}>
          <Button onClick={() => setOlderMode(!olderMode)}>
            {olderMode ? 'Back to your Quenrix address' : 'Receive into an older wallet instead'}
          </Button>
          {olderMode && (
            <>
              <Select
                label="Older wallet"
                hideLabel
                options={[
                  [identity.id, `${identity.label} (Quenrix)`],
                  ...older.map(({ id, label }) => [id, label] as const),
                ]}
                value={chosen.id}
                onChange={setOlderId}
              />
              <p className={styles.hint}>
                Only for moving things back into a legacy wallet on purpose. Applications and the consolidation flow
                both assume the Quenrix wallet.
              </p>
            </>
          )}
        </section>
      )}
    </div>
  )
}

function OwnPaymail({ identity }: { identity: string }) {
  const { data } = useRead(identity, () => window.quenrix.paymail.mine(hosts.reader))
  if (!Array.isArray(data) || data.length === 0) return null
  return (
    <section className={styles.block}>
      <h2>Your paymail</h2>
      {data.map((paymail) => (
        <p key={paymail} className={styles.line}>
          <b>{paymail}</b>
          <CopyButton text={paymail} aria-label={`Copy ${paymail}`} />
        </p>
      ))}
      <p className={styles.hint}>
        Any BSV wallet can pay this, HandCash too. It comes into this wallet on its own, nothing to accept.
      </p>
    </section>
  )
}

function WaitingList() {
  const { list, unread, said, working, accept, decline } = useWaitingPayments({
    taken: (satoshis) => `${groupDigits(satoshis)} sats are yours.`,
  })
  return (
    <section className={styles.block}>
      <h2>Payments waiting for you</h2>
      {!list && !unread && <p className={styles.hint}>Looking…</p>}
      {list?.length === 0 && !unread && (
        <p className={styles.hint}>
          None right now. Anyone can pay your name or number with PeerPay; it waits here for you.
        </p>
      )}
      {list?.map((payment) => (
        <div key={payment.messageId} className={styles.line}>
          <span>
            <b>{groupDigits(payment.token.amount)} sats</b> from {shortMiddle(payment.sender)}
          </span>
          <PaymentAnswer {...{ payment, working, accept, decline }} />
        </div>
      ))}
      {said && (
        <p role="status" className={styles.hint}>
          {said}
        </p>
      )}
      {unread && <Notice tone="warn">{`The waiting payments could not be read. ${unread}`}</Notice>}
    </section>
  )
}
