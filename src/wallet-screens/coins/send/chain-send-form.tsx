import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { formatUsd } from '#common/texts/money.ts'
import { shortId } from '#common/texts/short-text.ts'
import { wholeUnits } from '#common/texts/token-amount.ts'
import { amountIn, amountText, plainAmount, tokens } from '#common/texts/typed-amount.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { NOT_AGAIN, wentOut } from '../../send/sent.tsx'
import { SendFrame, SentView } from './send-frame.tsx'
import { type Busy, type Payment, useFreshBalance, useSendForm } from './use-send-form.ts'

interface ChainSendFormProps extends Busy {
  coin: ChainCoin
  /** Decimal text; null while it is unknown. */
  balance: string | null
  /** Dollars for one; undefined while unknown. */
  usd?: number | undefined
  onSent: () => void
  onDone: () => void
}

/** A coin of another chain to an address there; the chain's own routine checks the address. */
export function ChainSendForm({ coin, balance, usd, onSent, onDone, ...busy }: ChainSendFormProps) {
  const { id, sym, on, decimals, feeNote } = coin
  const form = useSendForm(busy)
  useFreshBalance(form, onSent)
  const { to, max, sent } = form
  const unit = tokens(sym, decimals)
  const amount = amountIn(form.amount, unit)
  const tooMuch = !max && balance !== null && amount > wholeUnits(balance, decimals)
  const sum = max ? balance : plainAmount(amount, unit)
  const worth = usd && Number(sum) > 0 ? formatUsd(Number(sum) * usd) : null

  const prepare = async (): Promise<Payment> => ({
    what: `${max ? `all your ${sym}` : amountText(amount, unit)}${worth ? ` (${worth})` : ''}`,
    to,
    ...((await coin.isEmpty?.(to)) && {
      doubt: `This address is empty on ${on}, as a mistyped one would be. Compare every letter.`,
    }),
    send: async () => {
      const receipt = await window.quenrix.chains.send(id, to, max ? 'all' : plainAmount(amount, unit))
      onSent()
      const { before, amount: paid } = receipt
      const text =
        before === undefined ? `Sent ${paid} ${sym} to ${shortId(receipt.to)}.` : `${wentOut(before)} ${NOT_AGAIN}`
      return { text, page: coin.tx(receipt.id) }
    },
  })

  const fee = () => {
    if (feeNote) return max ? `All of it goes. ${feeNote}` : feeNote
    return max ? `All of it goes, less ${on}'s fee.` : `${on}'s fee comes on top, from this wallet.`
  }

  if (sent) return <SentView sent={sent} where="See it on an explorer" onAgain={form.again} onDone={onDone} />
  return (
    <SendFrame
      form={form}
      to={{
        label: `${on} address to send to`,
        placeholder: `${/^[AEIOU]/.test(on) ? 'an' : 'a'} ${on} address`,
        warning: coin.doubt?.(to),
      }}
      amount={{
        label: `${sym} to send`,
        placeholder: '0.0',
        unit,
        other: worth,
        error: tooMuch ? `That is more than the ${balance} ${sym} you hold.` : null,
      }}
      buttons={
        <Pill pressed={max} disabled={busy.busy} onClick={() => form.setMax(!max)}>
          Max
        </Pill>
      }
      help={`${balance === null ? '' : `You hold ${balance} ${sym}. `}${fee()}`}
      ready={to !== '' && (max || amount > 0n) && !tooMuch}
      prepare={prepare}
    />
  )
}
