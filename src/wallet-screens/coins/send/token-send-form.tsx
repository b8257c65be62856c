/*
 * Lets the user send one BSV-21 token from the hub's holdings. The outer component finds the row
 * by `id` and answers the cases with nothing to send, so the inner form's hooks run only with a
 * row at hand. The inner form turns the typed text into a bigint and checks it against the
 * balance. `SendFrame` calls `prepare` for the review, and the payment's `send` runs only after
 * the user confirms.
 */
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { later } from '#common/clock.ts'
import { shortId } from '#common/texts/short-text.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { amountIn, amountText, plainAmount, tokens } from '#common/texts/typed-amount.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { CoinsHub } from '#ui/coins/coins-hub.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { isBsvReceiver, receiverWarning } from './receiver.ts'
import { SendFrame, SentView } from './send-frame.tsx'
import { type Busy, type Payment, useSendForm } from './use-send-form.ts'

const RELOAD_MS = 3_000

interface TokenSendFormProps extends Busy {
  hub: CoinsHub
  id: string
}

/** Sends a token on BSV. */
export function TokenSendForm({ hub, id, ...busy }: TokenSendFormProps) {
  const { rows, rowsError } = hub
  const row = rows?.find((held) => held.id === id)
  if (row?.protocol === 'bsv-21') return <HeldTokenForm hub={hub} row={row} {...busy} />
  if (row) return <p>{row.protocol.toUpperCase()} tokens are sent from Manage tokens.</p>
  if (!rows && !rowsError) return <Spinner label="Reading your tokens…" />
  // Says "none" only if the list was read without an error. After an error, a missing row proves
  // nothing, so the retry notice shows instead.
  if (!rowsError) return <p>This wallet holds none of it yet. Swap for some, or receive it at your Quenrix address.</p>
  return (
    <>
      <Notice tone="warn">Your tokens could not be read just now.</Notice>
      <Button onClick={hub.reload}>Try again</Button>
    </>
  )
}

/** Returns how much of a token the active identity holds; if only the total of all addresses is known, returns that. */
function heldBy({ by, confirmed }: HeldToken, active: Identity | undefined): bigint {
  if (!by) return BigInt(confirmed)
  // Without a matching address the balance is 0, which disables "Max" and makes any positive
  // amount too much.
  return BigInt(by.find(({ addr }) => addr === active?.identityAddress)?.confirmed ?? 0)
}

function HeldTokenForm({ hub, row, ...busy }: Busy & { hub: CoinsHub; row: HeldToken }) {
  const { active } = hub
  const { id, sym, dec } = row
  const form = useSendForm(busy)
  const { to, sent } = form
  const held = heldBy(row, active)
  const unit = tokens(`$${sym}`, dec)
  // Counted in the token's smallest unit, like `held`, so the two compare exactly: with `dec` 2,
  // 1.5 tokens are 150n.
  const amount = amountIn(form.amount, unit)
  const isAddress = isBsvReceiver(to)

  // `send` closes over the amount and receiver of this render, so it pays what was reviewed. A
  // later edit drops the payment.
  const prepare = (): Payment => {
    const what = amountText(amount, unit)
    return {
      what,
      to,
      send: async () => {
        const { txid } = await window.quenrix.wallet.sendToken({ id, amt: String(amount), dec, to })
        // Reached only if the send succeeded; a failure goes to the form's `pay`, which shows the
        // trouble. The result doesn't wait for this reload.
        later(RELOAD_MS, hub.reload)
        return {
          text: `Sent ${what} to ${shortId(to)}. It shows once the token index counts it.`,
          page: explorerTxUrl(txid),
        }
      },
    }
  }

  if (sent) return <SentView sent={sent} where="See it on chain" onAgain={form.again} onDone={hub.close} />
  return (
    <SendFrame
      form={form}
      to={{
        label: `Send $${sym} to`,
        placeholder: 'a BSV address (starts with 1)',
        warning: receiverWarning(to, 'Tokens go to a Bitcoin SV address, one that starts with a 1.'),
      }}
      amount={{
        label: `$${sym} to send`,
        placeholder: '0',
        unit,
        error: amount > held ? 'More than you hold here.' : null,
      }}
      buttons={
        <Pill disabled={busy.busy || held === 0n} onClick={() => form.setAmount(plainAmount(held, unit))}>
          Max
        </Pill>
      }
      help={
        <>
          {formatTokenAmount(held, dec)} ${sym} in {active?.label || "the wallet you're on"}. The network's fee is in
          BSV.
        </>
      }
      ready={isAddress && amount > 0n && amount <= held}
      prepare={prepare}
    />
  )
}
