import { useState } from 'react'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { timeAndDay } from '#common/texts/ages.ts'
import { formatBsv } from '#common/texts/money.ts'
import type { CutShortPayment, EndedPayment, UnsentPayment, WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import styles from './notes.module.css'

const SEEN_KEY = 'quenrix.unsent.seen'
/**
 * How many closed notes to remember. The wallet reports up to 300 payments, and there are five kinds of notes about
 * each.
 */
const SEEN_KEPT = 1_500

const readSeen = (): string[] => {
  const seen = readStoredJson(SEEN_KEY)
  return Array.isArray(seen) ? seen.map(String) : []
}

/** Tells the user once about each payment that the chain never took. */
export const UnsentNote = ({ wallet: { unsent = [] } }: { wallet: Pick<WalletState, 'unsent'> }) => (
  <OnceNote kind="unsent" payments={unsent} textOf={unsentText} />
)

/** Tells the user once about each payment that was being sent when the app was closed or the wallet was locked. */
export const CutShortNote = ({ wallet: { cutShort = [] } }: { wallet: Pick<WalletState, 'cutShort'> }) => (
  <OnceNote kind="cut" payments={cutShort} textOf={cutShortText} />
)

/**
 * Tells the user once about each payment that may have gone out. Leaves out payments whose coins the balance no longer
 * includes, and those that `CutShortNote` tells of.
 */
export function UnsureNote({ wallet: { unsure = [], cutShort = [] } }: UnsureNoteProps) {
  const open = unsure.filter(({ txid, isCounted }) => !isCounted && !cutShort.some((cut) => cut.txid === txid))
  return (
    <OnceNote
      kind="open"
      payments={open}
      textOf={(news) => `${countText(news)} may have gone out. Look at your activity before you pay again.`}
    />
  )
}

interface UnsureNoteProps {
  wallet: Pick<WalletState, 'unsure' | 'cutShort'>
}

/**
 * Tells the user once how a payment ended if they may have missed it, because they locked the wallet or left the app.
 */
export const BehindLockNote = ({ wallet: { behindLock = [] } }: { wallet: Pick<WalletState, 'behindLock'> }) => (
  <>
    <OnceNote kind="out" payments={behindLock.filter(({ isOut }) => isOut)} textOf={outText} />
    <OnceNote
      kind="failed"
      payments={behindLock.filter(({ isOut }) => !isOut)}
      textOf={(failed) => `${countText(failed)} failed while you locked the wallet: nothing was paid.`}
    />
  </>
)

interface OnceNoteProps<Payment> {
  /**
   * What the note says about the payments. A closed note stays closed, but another kind of note about the same payment
   * is still shown.
   */
  kind: 'unsent' | 'cut' | 'open' | 'out' | 'failed'
  payments: readonly Payment[]
  textOf: (news: readonly Payment[]) => string
}

function OnceNote<Payment extends { txid: string }>({ kind, payments, textOf }: OnceNoteProps<Payment>) {
  const [seen, setSeen] = useState(readSeen)
  const keyOf = ({ txid }: Payment) => `${kind} ${txid}`
  // For every kind except "open", earlier versions kept only the txid.
  const isSeen = (payment: Payment) => seen.includes(keyOf(payment)) || (kind !== 'open' && seen.includes(payment.txid))
  const news = payments.filter((payment) => !isSeen(payment))
  if (news.length === 0) return null
  const acknowledge = () => {
    const all = [...new Set([...readSeen(), ...news.map(keyOf)])].slice(-SEEN_KEPT)
    writeStoredJson(SEEN_KEY, all)
    setSeen(all)
  }
  return (
    <Notice>
      {textOf(news)}
      <div className={styles.buttons}>
        <Button onClick={acknowledge}>OK</Button>
      </div>
    </Notice>
  )
}

const amountText = (payments: readonly { sent: number }[]): string => {
  // A token, a piece or a file is sent with a single satoshi. Don't count that as money.
  const total = payments.reduce((sum, { sent }) => sum + (sent > 1 ? sent : 0), 0)
  if (total === 0) return ''
  return payments.length === 1 ? ` of ${formatBsv(total)} BSV` : ` (${formatBsv(total)} BSV together)`
}

/** "A payment of 0.5 BSV", "2 payments (0.75 BSV together)". */
const countText = (payments: readonly { sent: number }[]): string =>
  `${payments.length === 1 ? 'A payment' : `${payments.length} payments`}${amountText(payments)}`

/** With the time, users recognise the payment that they made last, and don't take it for another one. */
function outText(payments: readonly EndedPayment[]): string {
  const time = timeAndDay(Math.max(...payments.map(({ at }) => at)) / 1000)
  return payments.length === 1
    ? `Your payment${amountText(payments)} went out at ${time}.`
    : `Your ${countText(payments)} went out, the last one at ${time}.`
}

function cutShortText(payments: readonly CutShortPayment[]): string {
  const [which, was, it] =
    payments.length === 1 ? ['a payment', 'was', 'it'] : [`${payments.length} payments`, 'were', 'them']
  return `Quenrix closed while ${which}${amountText(payments)} ${was} being sent. Look for ${it} in your activity before you pay again.`
}

function unsentText(payments: readonly UnsentPayment[]): string {
  const lost = payments.some(({ why }) => why === 'lost')
  const [was, them] = payments.length === 1 ? ['was', 'it'] : ['were', 'them']
  const because = lost ? ' (something it spent had already gone to another payment)' : ''
  return `${countText(payments)} the network never kept ${was} taken off your Activity${because}. Nothing left your wallet for ${them}, and the coins are back.`
}
