// Links a Twetch account to the user's identity: with the account's keys if they are in Quenrix, or else by a payment
// from the account.
import { type FormEvent, useEffect, useEffectEvent, useState } from 'react'
import { later } from '#common/clock.ts'
import type { TwetchLink } from '#common/types/app-wallet.ts'
import { canLinkTwetchByKeys, linkTwetchByKeys, twetchLinksOf, unlinkTwetch } from '#people/twetch/links.ts'
import { markTwetchLinked } from '#people/twetch/offer.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Notice } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News } from '#ui/use-work.ts'
import styles from '../twetch.module.css'
import { useNamedWork } from '../use-named-work.ts'
import {
  askLinkPayment,
  clearPendingPayLink,
  finishLinkPayment,
  type LinkPaymentPlan,
  pendingPayLink,
} from './pay-link.ts'
import { PlanView } from './plan-view.tsx'
import { readUserNumber } from './user-number.ts'

/** How long the network takes to list a link. */
const LISTED_MS = 3000

interface LinkBoxProps {
  /** Called after each reading with how many links the network lists, and after each new link with at least 1. */
  onLinks?: (count: number) => void
}

/**
 * The address that links are made to. It is asked for anew at each use and may reject, so callers
 * have to handle that.
 */
const identity = async (): Promise<string> => (await window.quenrix.wallet.identityAddress()).address

/**
 * Also stores whether the identity has a link, and does so for an empty list too, so that a
 * removed link is noted as gone.
 */
async function readLinks(): Promise<TwetchLink[]> {
  const address = await identity()
  const links = await twetchLinksOf(address)
  markTwetchLinked(address, links.length > 0)
  return links
}

/**
 * Returns the id of the wallet that can sign for this Twetch user, or null. Reads the wallets each time, because one
 * may have been recognised just now.
 */
async function walletOf(user: number): Promise<string | null> {
  // If the wallets can't be read, the list is empty and the result is null. The user is then
  // offered the payment, not shown an error.
  const wallets = await window.quenrix.wallet.twetchWallets().catch(() => [])
  const own = wallets.find(({ twetch }) => twetch?.userId === user)
  return own && canLinkTwetchByKeys() ? own.sourceId : null
}

/**
 * What the card shows follows from two values. A `plan` shows the payment to make; otherwise a
 * number in `offered` adds the offer to pay below the field; with neither, there is only the field
 * and its Link button. `link` tries the keys and sets `offered` if they are not available, `ask`
 * turns the offer into a plan, and `finish` completes the plan. Both ways of linking end in
 * `noteLink`.
 */
export function LinkBox({ onLinks }: LinkBoxProps) {
  const [typed, setTyped] = useState('')
  const [offered, offer] = useState<number | null>(null)
  const [plan, setPlan] = useState<LinkPaymentPlan | null>(null)
  const [news, tell] = useState<News | null>(null)
  // Counts the links added and removed during this visit. Each step schedules another reading, and
  // 0 means that none is needed beyond the first.
  const [written, setWritten] = useState(0)
  const { doing, run } = useNamedWork(tell)
  const read = useRead('links', readLinks)
  const links = read.data ?? []

  const count = useEffectEvent((number: number) => onLinks?.(number))
  useEffect(() => {
    // An empty list is truthy, so a reading without links reports 0, while the time before the
    // first reading reports nothing. `count` is an effect event, so a new `onLinks` function does
    // not cause a repeated report.
    if (read.data) count(read.data.length)
  }, [read.data])

  const readAgain = useEffectEvent(() => read.again())
  // Waits 3000 ms before reading, because a fresh change may not be listed yet. Another change in
  // that time runs the cleanup and starts a new wait.
  useEffect(() => (written > 0 ? later(LISTED_MS, () => readAgain()) : undefined), [written])

  // Show the payment that was asked for on an earlier visit, unless that was more than a day ago.
  useEffect(() => {
    let isOpen = true
    // The address arrives later, so `isOpen` stops an update after unmounting, and `shown ??`
    // keeps a plan that the user has asked for in the meantime. If the address can't be read, the
    // card just starts with the plain form.
    identity().then(
      (address) => isOpen && setPlan((shown) => shown ?? pendingPayLink(address)),
      () => {},
    )
    return () => {
      isOpen = false
    }
  }, [])

  const noteLink = async (text: string) => {
    markTwetchLinked(await identity(), true)
    // `links` still comes from the reading before this link, so it may be empty. The minimum of 1
    // turns 0 into 1 and leaves 2 at 2, which lets the parent react without waiting for the
    // network.
    onLinks?.(Math.max(1, links.length))
    tell({ tone: 'good', text })
    setWritten(written + 1)
  }
  const link = (event: FormEvent) => {
    event.preventDefault()
    const user = readUserNumber(typed)
    if (user === null) return tell({ tone: 'bad', text: 'Type your Twetch user number, like 4242.' })
    // Withdraws an earlier offer before the new lookup, since it may name another user.
    offer(null)
    void run('link', async () => {
      const sourceId = await walletOf(user)
      // Not having the keys is an expected outcome, so the task ends normally. The typed number
      // stays in the field, and the Link button gives way to the offer.
      if (sourceId === null) return offer(user)
      await linkTwetchByKeys(sourceId, user)
      setTyped('')
      await noteLink(`Twetch #${user} is linked to this Quenrix wallet, signed by that account's own keys.`)
    })
  }
  const ask = (user: number) =>
    run('ask', async () => {
      // The offer is withdrawn only after the plan has arrived. If asking fails, the button to ask
      // remains and can be pressed again.
      setPlan(await askLinkPayment(user))
      offer(null)
      setTyped('')
    })
  const finish = (paid: LinkPaymentPlan, txid: string) =>
    run('pay', async () => {
      await finishLinkPayment(paid, txid)
      // Reached only when the payment was accepted. After a failure the plan stays on screen, so
      // the user can try again with the same plan.
      setPlan(null)
      await noteLink(`Twetch #${paid.user} is linked to this Quenrix wallet, by its payment from Twetch.`)
    })
  const remove = (user: number) =>
    run(`rm${user}`, async () => {
      await unlinkTwetch(user)
      tell({ tone: 'good', text: `Twetch #${user} is no longer linked to this wallet.` })
      // The row is not taken out here. It stays until the delayed reading returns a list without
      // it.
      setWritten(written + 1)
    })

  return (
    <Card aria-label="Link your Twetch account">
      <h2>Link your Twetch account to this Quenrix wallet</h2>
      {plan ? (
        <PlanView
          plan={plan}
          finishing={doing === 'pay'}
          busy={doing !== null}
          onPaid={(txid) => finish(plan, txid)}
          onCancel={() => {
            // The stored plan has to go as well as the shown one. Otherwise the effect that runs
            // on mounting would bring it back on the next visit.
            clearPendingPayLink(plan.identity)
            setPlan(null)
          }}
        />
      ) : (
        <form className={styles.stack} onSubmit={link}>
          <Field
            label="Your Twetch user number"
            placeholder="Twetch #"
            inputMode="numeric"
            value={typed}
            disabled={doing !== null}
            onChange={(value) => {
              setTyped(value)
              // The offer belongs to the number that was looked up, so any edit withdraws it and
              // brings back the Link button.
              offer(null)
            }}
          />
          {offered === null ? (
            <Button
              type="submit"
              kind="main"
              busy={doing === 'link'}
              disabled={!typed.trim() || isOther(doing, 'link')}
            >
              {doing === 'link' ? 'Signing…' : 'Link'}
            </Button>
          ) : (
            <>
              <p>
                Twetch #{offered}'s wallet isn't in Quenrix. Link it with a small payment from Twetch instead: Quenrix
                asks for a few hundred sats, you send them from your Twetch wallet to this wallet, and they stay yours.
              </p>
              <Button
                kind="main"
                busy={doing === 'ask'}
                disabled={isOther(doing, 'ask')}
                onClick={() => void ask(offered)}
              >
                {doing === 'ask' ? 'Asking…' : 'Link with a payment'}
              </Button>
            </>
          )}
        </form>
      )}
      {news && <Notice tone={news.tone}>{news.text}</Notice>}
      {links.length > 0 && (
        <Rows label="Linked accounts">
          {links.map(({ user, name, t }) => (
            <Row
              key={user}
              title={`#${user}${name ? ` · ${name}` : ''}`}
              line={`linked ${new Date(t * 1000).toLocaleDateString('en-US')}`}
              side={
                <Button
                  kind="quiet"
                  aria-label={`Remove #${user}`}
                  busy={doing === `rm${user}`}
                  disabled={isOther(doing, `rm${user}`)}
                  onClick={() => void remove(user)}
                >
                  {doing === `rm${user}` ? 'Removing…' : 'Remove'}
                </Button>
              }
            />
          ))}
        </Rows>
      )}
      <p className={styles.quiet}>
        {/* If the box already explains how to prove the account, leave that out here. */}
        {plan || offered !== null
          ? 'The'
          : "Type your Twetch user number. When that Twetch wallet is in Quenrix, it signs with the account's own keys. When it isn't, you send a few hundred sats from Twetch to this wallet instead, and the payment proves it. Either way the"}{' '}
        link goes on chain, so that games and sites know the account's Zevizo and other collectibles are yours. It stays
        until you remove it. Anyone can see a link.
      </p>
    </Card>
  )
}

/**
 * Tells whether a different task is running. With 'ask' running it is true for 'link' and false
 * for 'ask' itself, whose button shows as busy instead; with nothing running it is false.
 */
const isOther = (doing: string | null, name: string): boolean => doing !== null && doing !== name
