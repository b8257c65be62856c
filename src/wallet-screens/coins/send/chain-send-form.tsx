/*
 * Turns a typed address and amount into a payment in another chain's coin. Each render derives the
 * address, the amount in whole units, the value and the warnings from the form's text. After that,
 * `prepare` asks the chain for a preview and returns the words, the facts and a `send` function to
 * run once the user confirms. `send` keeps the address and amount that `prepare` captured, and
 * reads the fee again if the preview has aged.
 */
import { type ChainCoin, chainById } from '#chains/catalogue/coins.ts'
import type { ChainPrices } from '#chains/catalogue/prices.ts'
import { codeWarning, typedAddress } from '#chains/catalogue/typed-address.ts'
import { now, timeSince } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { formatUsd } from '#common/texts/money.ts'
import { shortId } from '#common/texts/short-text.ts'
import { wholeUnits } from '#common/texts/token-amount.ts'
import { amountIn, amountText, plainAmount, tokens } from '#common/texts/typed-amount.ts'
import type { ChainPreview } from '#common/types/facade-services.ts'
import { exactChainAmount } from '#ui/coins/coins-hub.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { NOT_AGAIN, wentOut } from '../../send/sent.tsx'
import { SendFrame, SentView } from './send-frame.tsx'
import { type Busy, type Payment, useFreshBalance, useSendForm } from './use-send-form.ts'

/**
 * How long the fee is valid after the user saw it. If they confirm later, it is read again, and the payment is refused
 * if the fee has risen by more than the factor `FEE_RISE`.
 */
const FEE_HOLDS_MS = 60_000
/**
 * If the reviewed fee was 0.0001, a later 0.00012 passes and 0.003 is refused. After a reviewed
 * fee of 0, any positive fee counts as risen.
 */
const FEE_RISE = 1.5

interface ChainSendFormProps extends Busy {
  coin: ChainCoin
  /** The balance as a decimal number; null while it is unknown. */
  balance: string | null
  prices?: ChainPrices
  /** Other money that also needs this coin to pay its fees: "20 USDC". */
  needsFuel?: string | null
  onSent: () => void
  onDone: () => void
}

/** Sends a coin of another chain to an address on that chain. */
export function ChainSendForm({ coin, balance, prices = {}, needsFuel, onSent, onDone, ...busy }: ChainSendFormProps) {
  const { id, sym, on, decimals, feeNote } = coin
  const form = useSendForm(busy)
  useFreshBalance(form, onSent)
  const { max, sent } = form
  const to = typedAddress(coin, form.to)
  const otherCode = codeWarning(coin, to)
  const unit = tokens(sym, decimals)
  const amount = amountIn(form.amount, unit)
  // An unknown balance does not block the form. Max skips the check, because the typed amount does
  // not count then.
  const tooMuch = !max && balance !== null && amount > wholeUnits(balance, decimals)
  const sum = max ? balance : plainAmount(amount, unit)
  const usd = prices[id]
  // 0.5 SOL at a price of 150 gives $75.00. Without a price, or with a sum of zero or null, there
  // is no value to show.
  const worth = usd && Number(sum) > 0 ? formatUsd(Number(sum) * usd) : null

  const prepare = async (): Promise<Payment> => {
    const { chains } = window.quenrix
    // 'all' is sent as a word and not as the balance, because the fee still has to come out of it.
    const asked = max ? 'all' : plainAmount(amount, unit)
    // If this throws, no payment is returned and so there is no review. A null preview is
    // accepted: the fee and the wait are then left out.
    const preview = await chains.preview(id, to, asked)
    const seenAt = now()
    // The chain's own finding comes first. Otherwise the coin's check of the address is repeated
    // here, so that the warning under the field also reaches the last question.
    const doubt = preview?.isDoubtful ? doubtText(coin, preview) : coin.doubt?.(to)
    return {
      what: `${max ? `all your ${sym}` : amountText(amount, unit)}${worth ? ` (${worth})` : ''}`,
      to,
      ...(doubt && { doubt }),
      facts: {
        Network: on,
        ...(preview && Number(preview.fee) > 0 && { Fee: feeText(preview, prices) }),
        ...(preview?.waits && { Waits: 'behind your earlier one, until fees fall' }),
      },
      send: async () => {
        // Without a first preview there is no fee to compare with, so nothing is read again. This
        // must come before the sending: a throw here leaves the money where it is.
        const due = preview && timeSince(seenAt) > FEE_HOLDS_MS ? await chains.preview(id, to, asked) : null
        if (due && Number(due.fee) > Number(preview?.fee) * FEE_RISE)
          throw new Failure('refused', `The fee is now ${feeText(due, prices)}, so nothing was sent. Review it again.`)
        const receipt = await chains.send(id, to, asked)
        onSent()
        // The amount comes from the receipt, because with Max the form only knows the balance
        // before the fee.
        const { before, amount: paid } = receipt
        const text =
          before === undefined ? `Sent ${paid} ${sym} to ${shortId(receipt.to)}.` : `${wentOut(before)} ${NOT_AGAIN}`
        return { text, page: coin.tx(receipt.id) }
      },
    }
  }

  const fee = () => {
    if (feeNote) return max ? `All of it goes. ${feeNote}` : feeNote
    if (max && needsFuel)
      return `All of it goes, less ${on}'s fee. After that you cannot send your ${needsFuel} there until you get some ${sym} again.`
    return max ? `All of it goes, less ${on}'s fee.` : `${on}'s fee comes on top, from this wallet.`
  }

  if (sent) return <SentView sent={sent} where="See it on an explorer" onAgain={form.again} onDone={onDone} />
  return (
    <SendFrame
      form={form}
      to={{
        label: `${on} address to send to`,
        placeholder: `${/^[AEIOU]/.test(on) ? 'an' : 'a'} ${on} address`,
        warning: otherCode ?? coin.doubt?.(to),
      }}
      amount={{
        label: `${sym} to send`,
        placeholder: '0.0',
        unit,
        other: worth,
        error: tooMuch ? `That is more than the ${exactChainAmount(balance)} ${sym} you hold.` : null,
      }}
      buttons={
        <Pill pressed={max} disabled={busy.busy} onClick={() => form.setMax(!max)}>
          Max
        </Pill>
      }
      help={`${balance === null ? '' : `You hold ${exactChainAmount(balance)} ${sym}. `}${fee()}`}
      ready={to !== '' && otherCode === null && (max || amount > 0n) && !tooMuch}
      prepare={prepare}
    />
  )
}

/** Warns the user that the address may be mistyped. */
const doubtText = (coin: ChainCoin, { isKeyless }: ChainPreview): string =>
  isKeyless
    ? `This address most likely has a wrong or missing letter, and what you send would be lost: no key opens it, and nothing was found there. Compare every letter with where you copied it from. Only the new vault of a shared wallet looks the same.`
    : `This address looks empty on ${coin.on}, as a mistyped one would. Compare every letter.${exchangeNote(coin)}`

const exchangeNote = ({ isRareAtExchanges, sym, on }: ChainCoin): string =>
  isRareAtExchanges
    ? ` If it belongs to an exchange, ask first whether it takes ${sym} on ${on}. If it does not, your money is lost.`
    : ''

/** The fee for the user: "at most 0.0000441 ETH ($0.13)". */
function feeText({ fee, feeIn }: ChainPreview, prices: ChainPrices): string {
  // The dollars are worked out from the unrounded fee: 0.002044281 SOL is shown as 0.00204, and at
  // 150 as $0.31. Price and symbol belong to `feeIn`, which may differ from the coin that is sent.
  const units = Number(fee)
  const usd = prices[feeIn]
  const text = units.toLocaleString('en-US', { maximumSignificantDigits: 3 })
  return `at most ${text} ${chainById(feeIn)?.sym}${usd ? ` (${formatUsd(units * usd)})` : ''}`
}
