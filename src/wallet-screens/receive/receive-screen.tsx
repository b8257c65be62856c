/*
 * Lets the user receive money: it picks one wallet, shows its address as a code and watches that
 * address for payments. The chosen wallet drives the rest, since its id is the key for reading the
 * address, and the address in turn starts the watch. Money can come in two ways, found by the
 * watch or accepted from the list of waiting payments. Both end in the same `arrival` state, which
 * replaces the whole screen with the arrival view.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { identityOf } from '#people/numbers.ts'
import { QrPaper } from '#ui/coins/qr-address-card.tsx'
import { useWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Select } from '#ui/controls/field.tsx'
import { TaskFoot } from '#ui/frame/task-page.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { Face } from '#ui/people/face.tsx'
import { PaymailText } from '#ui/people/paymail-text.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { Arrived } from './arrived.tsx'
import styles from './receive.module.css'
import { type Arrival, useArrivals } from './use-arrivals.ts'
import { WaitingCard } from './waiting-card.tsx'

interface ReceiveScreenProps {
  sources: readonly PublicSource[]
  /** The ids of the wallets that are shown. */
  selected: readonly string[]
  /**
   * If no wallet has this id, the first one with the role `native` counts as the identity wallet.
   */
  identitySourceId: string | undefined
  /**
   * The wallet to open the screen with. Null or the identity wallet's own id opens it on the
   * identity wallet.
   */
  focusSourceId: string | null
  /** Whether the change of payments goes to the identity wallet, even if another wallet paid. */
  funnel: boolean
  /** Called when money has arrived, so that the wallet can be read again. */
  onArrival: () => void
  /**
   * Called by the button of the arrival view.
   */
  onDone: () => void
}

/**
 * Shows the user's paymail and address to somebody who wants to pay them. Payments that the user has to accept come
 * first.
 */
export default function ReceiveScreen(props: ReceiveScreenProps) {
  const { sources, selected, identitySourceId, focusSourceId, funnel, onArrival, onDone } = props
  const identity = sources.find(({ id }) => id === identitySourceId) ?? sources.find(({ role }) => role === 'native')
  // The wallets offered besides the identity wallet. One that is not selected in the wallet is
  // left out, but can still be opened through `focusSourceId`.
  const older = sources.filter(({ id }) => selected.includes(id) && id !== identity?.id)
  const start = focusSourceId !== null && focusSourceId !== identity?.id ? focusSourceId : null
  /** The wallet that receives the money instead of the identity wallet. Only counts while `olderMode` is set. */
  const [olderId, setOlderId] = useState(start)
  const [olderMode, setOlderMode] = useState(start !== null)
  const [arrival, setArrival] = useState<Arrival | null>(null)
  // `useState` takes `start` only on the first render. This carries over a later change of the
  // focus while the screen stays open, and drops what the user had picked by hand.
  useEffect(() => {
    setOlderId(start)
    setOlderMode(start !== null)
  }, [start])

  // With `olderMode` off, `olderId` is kept but ignored, so switching back on returns to the same
  // older wallet. The id of a wallet that is gone falls back to the identity wallet, and without
  // an identity wallet to the first older one. The result is undefined only if none of these
  // exists.
  const chosen = sources.find(({ id }) => olderMode && id === olderId) ?? identity ?? older[0]
  // The wallet's id is the key of this read. When it changes, the old wallet's address disappears at once.
  const target = useRead(chosen?.id, async (id) => {
    // The wallet has no keys for a watched address, so it can't make a new one. Show the watched address itself.
    const [watched] = chosen?.kind === 'watch' ? chosen.keys : []
    // A watched address has no derivation path, so the path shown in the details stays empty. A
    // `watch` wallet without keys goes on to ask the wallet like the others.
    return watched ? { address: watched.address, path: '' } : window.quenrix.wallet.receiveAddress(id)
  })
  const waiting = useWaitingPayments({
    // The text that `said` holds after a payment was accepted. For 1,200 sats it reads "1,200 sats
    // are yours.", unless the money is the user's own coming back.
    taken: ({ token: { amount }, isReturned }) =>
      isReturned ? 'Your money is back.' : `${groupDigits(amount)} sats are yours.`,
  })
  const paymails = useRead(identity?.id, () => window.quenrix.paymail.mine(hosts.reader)).data
  // The paymails belong to the identity wallet, so they are hidden while an older wallet is
  // chosen. Then `paymail` is undefined, as it is before the answer or with an empty list, and the
  // wallet's name is shown instead.
  const [paymail, ...otherPaymails] = Array.isArray(paymails) && chosen?.id === identity?.id ? paymails : []
  // Nothing is watched until the address is read. Another address starts a new watch with its own
  // first balance, so the difference between two wallets never looks like a payment.
  useArrivals(target.data?.address, (came) => {
    setArrival(came)
    onArrival()
  })

  // The early returns have to stay below all hooks, because React needs the same hooks in the same
  // order on each render.
  if (!chosen) {
    return (
      <Notice title="No wallet available">
        Create a Quenrix identity in Settings, or turn a wallet back on in the sidebar.
      </Notice>
    )
  }
  // The watch goes on behind this view, since its hook is called above. Another payment that
  // arrives meanwhile replaces the one shown.
  if (arrival) {
    // Only payments accepted here carry a `sender`; those found by the watch have at most a
    // `name`. Without this check, the text about an earlier accepted payment could stand next to
    // money that came on its own.
    return <Arrived arrival={arrival} said={arrival.sender ? waiting.said : null} onDone={onDone} />
  }

  const isIdentity = chosen.id === identity?.id
  const into = chosen.label || 'this wallet'
  const { list, unread, said, working, isMoved, decline } = waiting
  const accept = async (payment: NonNullable<typeof list>[number]) => {
    // Only an accepted payment opens the arrival view. Otherwise the screen stays, with the list
    // and what `said` tells about it. The amount comes from the payment itself, not from a change
    // of the balance.
    if (await waiting.accept(payment)) setArrival({ satoshis: payment.token.amount, sender: payment.sender })
  }
  return (
    <>
      {list && list.length > 0 && (
        <section aria-label="Payments waiting for you" className={styles.waiting}>
          {list.map((payment) => (
            <WaitingCard
              key={payment.messageId}
              payment={payment}
              isMoved={isMoved}
              working={working}
              accept={accept}
              decline={decline}
              words={
                <>
                  <b>{groupDigits(payment.token.amount)} sats</b> from {shortMiddle(payment.sender)}
                </>
              }
              title={`${formatBsv(payment.token.amount)} BSV`}
              no="Decline"
            />
          ))}
        </section>
      )}
      {said && (
        <p role="status" className={styles.said}>
          {said}
        </p>
      )}
      <Mine address={identityOf({ sources: [...sources] }, chosen.id)}>
        {paymail ? (
          <>
            <p>
              <small>Your paymail</small>
              <b>
                <PaymailText paymail={paymail} />
              </b>
            </p>
            <CopyPaymail paymail={paymail} />
          </>
        ) : (
          <p>
            <small>Receiving into</small>
            <b>{into}</b>
          </p>
        )}
      </Mine>
      <div className={styles.code}>
        <ReadView read={target} loading="Finding an unused address…" empty="This wallet has no address.">
          {({ address }) => (
            <QrPaper
              what="BSV"
              address={address}
              caption={isIdentity ? 'Your Quenrix address' : `Address in ${chosen.label || 'wallet'}`}
            />
          )}
        </ReadView>
      </div>
      <Details open={olderMode}>
        <p>
          {isIdentity
            ? 'This is your Quenrix address. Share it with anyone: BSV, ordinals and Glimwicks all land in this wallet.'
            : 'Anyone can send BSV or ordinals here.'}{' '}
          {target.data?.path}
          {isIdentity && funnel && ' · change from everything you send also returns here.'}
        </p>
        {paymail && (
          <>
            <p>Receiving into {into}</p>
            {otherPaymails.map((other) => (
              <p key={other} className={styles.other}>
                <b>{other}</b>
                <CopyPaymail paymail={other} />
              </p>
            ))}
            <p>
              <b>Your paymail</b> Any BSV wallet can pay this, HandCash too. It comes into this wallet on its own,
              nothing to accept.
            </p>
          </>
        )}
        <p>
          <b>Payments waiting for you</b>{' '}
          {list || unread
            ? !list?.length && 'None right now. Anyone can pay your name or number with PeerPay; it waits here for you.'
            : 'Looking…'}
        </p>
        {unread && <Notice tone="warn">{`The waiting payments could not be read. ${unread}`}</Notice>}
        {identity && older.length > 0 && (
          <div className={styles.older}>
            <Button onClick={() => setOlderMode(!olderMode)}>
              {olderMode ? 'Back to your Quenrix address' : 'Receive into an older wallet instead'}
            </Button>
            {olderMode && (
              <Select
                label="Older wallet"
                hideLabel
                hint="Only for moving things back into a legacy wallet on purpose. Applications and the consolidation flow both assume the Quenrix wallet."
                options={[
                  [identity.id, `${identity.label} (Quenrix)`],
                  ...older.map(({ id, label }) => [id, label] as const),
                ]}
                value={chosen.id}
                onChange={setOlderId}
              />
            )}
          </div>
        )}
      </Details>
      {/* Don't keep the button in sight below waiting payments: it would cover the code on a small phone. */}
      <TaskFoot stays={!list?.length}>
        <CopyButton
          kind="main"
          wide
          icon={<Icon name="copy" size={18} />}
          disabled={!target.data}
          text={target.data?.address ?? ''}
        >
          Copy address
        </CopyButton>
      </TaskFoot>
    </>
  )
}

/** The picture of the person who receives the money, next to their paymail or the wallet's name. */
function Mine({ address, children }: { address: string | null; children: ReactNode }) {
  // The address is null if no identity is known for the wallet. The picture and the name then stay
  // empty, but the row keeps its place.
  const person = usePerson(address)
  return (
    <section className={styles.mine}>
      <Face pic={person?.pic ?? null} name={person?.name ?? ''} who={address} ring={person?.ring} size={48} />
      {children}
    </section>
  )
}

/**
 * The button shows only an icon. Its label names the paymail, so that a screen reader can tell
 * several of these buttons apart.
 */
const CopyPaymail = ({ paymail }: { paymail: string }) => (
  <CopyButton kind="quiet" text={paymail} icon={<Icon name="copy" size={16} />} aria-label={`Copy ${paymail}`} />
)
