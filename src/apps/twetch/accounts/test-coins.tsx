/*
 * Looks up a wallet's test network coins when the user presses a button, lists them and offers a
 * form to send them. The lookup and the send both go through the `run` of the shared work, under
 * the names 'test' and 'sendTest', and `doing` decides which button is busy and which is disabled.
 * The result is kept in `found`, from which the heading, the list and the form are drawn. A
 * finished send passes the new wallet state to the parent, reports the transaction and then
 * repeats the lookup.
 */
import { type FormEvent, useState } from 'react'
import { testTxUrl } from '#common/addresses/explorer-pages.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { readTestAmount } from '#common/texts/test-amount.ts'
import type { TestCoin } from '#common/types/facade-assets.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import type { News } from '#ui/use-work.ts'
import styles from '../twetch.module.css'
import type { NamedWork } from '../use-named-work.ts'

interface TestCoinsProps {
  sourceId: string
  /** Shared with the account's card, so that only one task runs at a time. */
  work: NamedWork
  tell: (news: News) => void
  onState: (state: WalletState) => void
}

/**
 * `satoshis` decides the text in the heading, and `coins` decides whether the list and the form
 * appear.
 */
type Found = { satoshis: number; coins: TestCoin[] }

/** Shows a wallet's coins on BSV's test network, and lets the user send them. */
export function TestCoins({ sourceId, work: { doing, run }, tell, onState }: TestCoinsProps) {
  // Null means not looked up yet, which differs from a lookup that found no coins: the heading is
  // blank for the first and says 'none' for the second.
  const [found, setFound] = useState<Found | 'failed' | null>(null)
  const [to, setTo] = useState('')
  const [amount, setAmount] = useState('')
  // Folds a failure into null, so the list and the form disappear when the latest lookup failed,
  // even if an earlier one found coins.
  const known = found === 'failed' ? null : found

  // A failed lookup becomes the value 'failed' and does not reject. This matters in `send`, where
  // a failed lookup after the payment must not make the payment itself look failed.
  const read = async () => setFound(await window.quenrix.wallet.testCoins(sourceId).catch((): 'failed' => 'failed'))
  const send = (event: FormEvent) => {
    event.preventDefault()
    void run('sendTest', async () => {
      // Reading the amount inside the task means that an exception here rejects the task before
      // the send is requested.
      const satoshis = readTestAmount(amount)
      const { sent, fee, txid, state } = await window.quenrix.wallet.sendTestCoins(sourceId, to.trim(), satoshis)
      // The fields are cleared only once the send has resolved. After a rejection they keep what
      // the user typed.
      setTo('')
      setAmount('')
      onState(state)
      tell({
        tone: 'good',
        text: `Sent ${groupDigits(sent)} test sats (fee ${groupDigits(fee)}). Test network transaction ${txid.slice(0, 12)}….`,
      })
      // Being awaited, this lookup keeps `doing` at 'sendTest' until it ends, so the form stays
      // disabled while the old coins are still listed.
      await read()
    })
  }
  return (
    <Details name="Test BSV" value={standing(found, doing === 'test')}>
      <div className={styles.stack}>
        <p className={styles.quiet}>
          Coins on BSV's test network, which Twetch paid its accounts in 2022. They are worth nothing, never count in
          your balance and never pay for anything real.
        </p>
        <Button
          busy={doing === 'test'}
          disabled={doing !== null && doing !== 'test'}
          onClick={() => void run('test', read)}
        >
          {found ? 'Read again' : 'Check'}
        </Button>
        {known && known.coins.length > 0 && (
          <>
            <ul aria-label="Test coins" className={styles.coins}>
              {known.coins.map(({ txid, vout, satoshis, address, path }) => (
                <li key={`${txid}_${vout}`}>
                  <span>
                    {shortMiddle(address, 8, 4)} {path} · {groupDigits(satoshis)}
                  </span>
                  <IconButton label="See it on the test network" onClick={() => openExternalUrl(testTxUrl(txid))}>
                    <Icon name="out" size={16} />
                  </IconButton>
                </li>
              ))}
            </ul>
            <form className={styles.stack} onSubmit={send}>
              <Field
                mono
                hideLabel
                label="To a test address"
                placeholder="To a test address (m… or n…)"
                value={to}
                disabled={doing === 'sendTest'}
                onChange={setTo}
              />
              <Field
                hideLabel
                label="Test sats, or all"
                placeholder="all"
                value={amount}
                disabled={doing === 'sendTest'}
                onChange={setAmount}
              />
              <Button
                type="submit"
                busy={doing === 'sendTest'}
                disabled={!to.trim() || (doing !== null && doing !== 'sendTest')}
              >
                {doing === 'sendTest' ? 'Sending…' : 'Send test BSV'}
              </Button>
            </form>
          </>
        )}
      </div>
    </Details>
  )
}

/**
 * Makes the short text beside the heading. The order of the checks matters: a running lookup comes
 * first, so that pressing 'Read again' hides the older total or failure. A total of 0 gives
 * 'none', and a positive total is written both in sats and in tBSV.
 */
function standing(found: Found | 'failed' | null, reading: boolean): string {
  if (reading) return 'reading the test network…'
  if (found === 'failed') return 'the test network did not answer'
  if (!found) return ''
  return found.satoshis > 0 ? `${groupDigits(found.satoshis)} test sats (${formatBsv(found.satoshis)} tBSV)` : 'none'
}
