/*
 * Shows a line for each other wallet that holds the coin, with a button to switch to it. The
 * button waits for the switch and then calls `onSwitched`, so that the page can read its data
 * again.
 */
import { useState } from 'react'
import { Pill } from '#ui/controls/pill.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import type { ElsewhereHolding } from '../reading/holdings.ts'
import type { CoinMarket } from '../reading/records.ts'
import { amountText } from './coin-texts.ts'

interface ElsewhereNoticeProps {
  market: CoinMarket
  elsewhere: readonly ElsewhereHolding[]
  switchTo: (sourceId: string) => Promise<void>
  onSwitched: () => void
}

/** Says that the active wallet holds none of the coin, but another of the user's wallets does. */
export function ElsewhereNotice({ market, elsewhere, switchTo, onSwitched }: ElsewhereNoticeProps) {
  // Every button is disabled during a switch; this tells which of them should say so.
  const [to, setTo] = useState('')
  const change = useAction(async (sourceId: string) => {
    setTo(sourceId)
    // If the switch fails, the error skips `onSwitched`, so the page is not told of a change that
    // did not happen.
    await switchTo(sourceId)
    onSwitched()
  })
  return (
    <Notice>
      {elsewhere.map(({ sourceId, label, amount }) => (
        <p key={sourceId}>
          Your {label} wallet holds {amountText(amount, market)} ${market.coin.symbol}. The wallet Sundrel is using
          holds none.{' '}
          <Pill disabled={change.busy} onClick={() => change.run(sourceId)}>
            {change.busy && to === sourceId ? 'Switching…' : `Use ${label}`}
          </Pill>
        </p>
      ))}
      <ErrorLine text={change.error} />
    </Notice>
  )
}
