/*
 * Works out what is still owed to #2 and, for a viewer in another seat, offers a form to pay it.
 * `Owed` joins the payments kept in the `sentToTwo` store with the waiting ones in the answer and
 * leaves out those already among the payouts. While one of them is under way the form is hidden,
 * so the same debt is not offered for payment again. `PayTwo` sends the sum, then `tellOf` reports
 * the transaction to the reader and `reload` is called. Each new answer makes `Owed` drop the
 * counted payments from the store and report unknown ones again.
 */
import { type MouseEvent, useEffect, useState, useSyncExternalStore } from 'react'
import { pause } from '#common/clock.ts'
import { cleanErrorText } from '#common/errors.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import { SATS } from '#common/texts/typed-amount.ts'
import { postAdminRecord } from '#people/reader/admin.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import { Told } from '#ui/frame/told.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useTellWhoLeft, useToldWork } from '#ui/use-work.ts'
import { wholeOf } from '../amounts.ts'
import type { DashAnswer } from '../answers.ts'
import { groupedCount, satsInDollars, sumOf } from '../formats.ts'
import { Panel } from '../parts.tsx'
import { DoubtNotice } from '../split/doubt-notice.tsx'
import { TxLink } from '../split/entry-rows.tsx'
import { payFailure } from '../split/forms/pay-form.tsx'
import { doubtIn, forgetTurnedDown, payFounder, sentToTwo } from '../split/payments.ts'
import styles from './pages.module.css'

/**
 * Six tries have five pauses between them, so `tellOf` waits at most 5 × 2500 ms = 12.5 seconds,
 * besides the time the requests take.
 */
const TRIES = 6
const AGAIN_AFTER_MS = 2500

/**
 * Tells the reader about a payment. If the reader has not seen the payment on the network yet, tries again a little
 * later.
 */
async function tellOf(txid: string, tries = TRIES): Promise<void> {
  // The loop has no end condition of its own: it is left by the return after a success or by the
  // throw below.
  for (let left = tries; ; left--) {
    try {
      await postAdminRecord('/admin/founders/paid', { txid })
      return
    } catch (error) {
      // Only the reader's "not on the network yet" answer is worth another try, and it is
      // recognised by its wording. Any other error goes to the caller at once, as does the last
      // try's; with `tries` at 1 there is no pause at all.
      if (left <= 1 || !/not on the network yet/i.test(cleanErrorText(error))) throw error
      await pause(AGAIN_AFTER_MS)
    }
  }
}

/**
 * The order matters: `owedFor` unpacks the looked-up values by position as land, name and mint.
 */
const NAMED = ['land', 'name', 'mint'] as const

function owedFor({ money: { owed }, backlog }: DashAnswer, isTwo: boolean): string {
  const { fresh, since, paidSince, streams } = owed
  // After a fresh start only the sums since then are told. A sum of 0 is still written out,
  // because only undefined leaves a part out; the closing sentence appears when both are
  // undefined.
  if (fresh) {
    const parts = [
      since !== undefined && `${isTwo ? 'your' : 'his'} share that landed with #1 since: ${groupedCount(since)}`,
      paidSince !== undefined && `paid since: ${groupedCount(paidSince)}`,
    ]
    return parts.filter(Boolean).join(' · ') || 'Every payment since has paid each of you your share.'
  }
  // A stream that is absent counts as 0. The rest is what remains of the total: with land 100,
  // name 20, mint 30 and another stream of 50, it is 200 - 150 = 50.
  const [land = 0, name = 0, mint = 0] = NAMED.map((id) => streams.get(id))
  const rest = sumOf([...streams.values()]) - land - name - mint
  const parts = [
    `Land ${groupedCount(land)} · names ${groupedCount(name)} · mint cuts ${groupedCount(mint)} · the rest ${groupedCount(rest)}`,
    backlog?.paid ? `, less ${groupedCount(backlog.paid)} paid on October 22` : '',
    since === undefined ? '' : ` · since then ${groupedCount(since)}`,
    paidSince === undefined ? '' : ` · paid since ${groupedCount(paidSince)}`,
  ]
  return parts.join('')
}

/** Shows how much of the shared money #2 is still owed, and lets the other founders pay it. */
export function Owed({ answer, reload }: { answer: DashAnswer; reload: () => void }) {
  const { seat, seats, money, waiting } = answer
  const { two, over, fresh } = money.owed
  const isTwo = seat === 2
  const usd = useBsvPrice()?.usd
  const kept = useSyncExternalStore(sentToTwo.subscribe, sentToTwo.all)
  const counted = new Set(money.payouts.map(({ txid }) => txid))
  // A txid that is both kept and waiting appears once, and entries without a txid are dropped.
  // Kept [a, none], waiting [a, b] and payouts [b] leave [a].
  const underWay = [...new Set([...kept.map(({ txid }) => txid), ...waiting.map(({ txid }) => txid)])].flatMap(
    (txid) => (txid && !counted.has(txid) ? [txid] : []),
  )

  // Tell the reader again about payments that it does not know. Otherwise it would say that the money is still owed.
  useEffect(() => {
    // `known` includes waiting payments but `done` does not: a waiting payment need not be
    // reported again, yet it stays in the store until it is among the payouts.
    const known = new Set([...answer.waiting, ...answer.money.payouts].map(({ txid }) => txid))
    const done = new Set(answer.money.payouts.map(({ txid }) => txid))
    if (sentToTwo.all().some(({ txid }) => txid && done.has(txid)))
      sentToTwo.drop(({ txid }) => txid !== undefined && done.has(txid))
    // The store is read again here, after the drop above. One try is enough and its failure is
    // ignored, since the next answer runs this effect again.
    for (const { txid } of sentToTwo.all()) if (txid && !known.has(txid)) tellOf(txid, 1).catch(() => {})
    void forgetTurnedDown()
  }, [answer])

  const detail = owedFor(answer, isTwo)
  return (
    <Panel
      title={isTwo ? 'Still owed to you' : 'Still owed to #2'}
      line={fresh ? 'since you started fresh' : 'from before the split'}
    >
      <p className={styles.large}>
        <b>{groupedCount(two)} sats</b> <small className="quiet">{satsInDollars(two, usd)}</small>
      </p>
      <p className="quiet">{detail}</p>
      {underWay.length > 0 && (
        <p>
          Your payment to #2 ({underWay.map((txid) => `${txid.slice(0, 12)}…`).join(', ')}) has gone out and is being
          counted. Pay #2 comes back once it is.
        </p>
      )}
      {over > 0 && (
        <p className="quiet">
          #2's advance: {groupedCount(over)} sats left. #2's share of each payment goes to #1 until it is made up.
        </p>
      )}
      {!isTwo && two > 0 && seats.two && underWay.length === 0 && (
        <PayTwo key={two} owed={two} to={seats.two} reload={reload} />
      )}
    </Panel>
  )
}

/**
 * `Owed` keys this form by the sum owed, so a new sum mounts it afresh with that sum filled in and
 * the earlier link gone.
 */
function PayTwo({ owed, to, reload }: { owed: number; to: string; reload: () => void }) {
  const doubt = doubtIn(useSyncExternalStore(sentToTwo.subscribe, sentToTwo.all), to)
  const [typed, setText] = useState(String(owed))
  const [paid, setPaid] = useState('')
  const { news, busy, run, tell } = useToldWork()
  const tellWhoLeft = useTellWhoLeft()
  // While a payment is in doubt its own sum replaces the typed one and the field is disabled, so
  // no different sum can be sent. Text that gives no whole number of sats becomes 0, which `pay`
  // refuses.
  const text = doubt ? String(doubt.sats) : typed
  const sats = wholeOf(text, 'sats') ?? 0
  // The key joins address, sum and time of the doubt, so a change in any of them makes it a
  // different question to confirm.
  const { isArmed, press } = useSecondPress(`${to} ${sats} ${doubt?.at}`)
  const pay = (event: MouseEvent) => {
    // The press is judged in the click itself, before the async work starts. With 0 sats `press`
    // is not called, so an empty amount never counts as a first press.
    const isSecond = sats > 0 && press(event)
    run(async () => {
      if (!(sats > 0)) return tell({ tone: 'bad', text: 'How many sats to pay #2?' })
      if (!isSecond) return
      const { txid } = await payFounder(sentToTwo, { to, sats, body: {} }).catch((error) => {
        throw payFailure(error)
      })
      // The link is set before the reader is told, so it is there even if telling fails. `reload`
      // runs either way, and a failure of `tellOf` still reaches `run`.
      setPaid(txid)
      tellWhoLeft({ tone: 'good', text: `Sent ${groupedCount(sats)} sats to #2.` })
      await tellOf(txid).finally(reload)
    })
  }
  return (
    <>
      {doubt && <DoubtNotice {...doubt} />}
      <AmountField label="Sats to pay #2" unit={SATS} value={text} disabled={doubt !== undefined} onChange={setText} />
      <Button kind="main" wide busy={busy} onClick={pay}>
        {busy ? 'Paying…' : isArmed ? `Yes, send ${groupedCount(sats)} sats to #2` : 'Pay #2'}
      </Button>
      <p className="quiet">
        To {shortAddress(to)}, the holder of #2. Counted against what is owed as soon as the network sees it.
      </p>
      {paid && (
        <p role="status">
          Sent: <TxLink txid={paid} letters={12} />
        </p>
      )}
      <Told {...news} />
    </>
  )
}
