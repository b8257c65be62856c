import { useState } from 'react'
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { changeZortaSwap } from '#chains/swap/kept-swaps.ts'
import { type LaunchPool, zortaLaunchPools } from '#chains/swap/offers.ts'
import type { ZortaChain } from '#chains/swap/zorta.ts'
import { cleanErrorText, isUnpaid } from '#common/errors.ts'
import { alreadyPaid } from '#people/paying/pay-once.ts'
import { useRead } from '#ui/use-read.ts'
import type { Busy } from '../send/use-send-form.ts'
import { type SwapChoice, startSwap } from './start-swap.ts'
import { SwapForm, type TypedSwap } from './swap-form.tsx'
import { SwapUnderWay } from './swap-under-way.tsx'
import { useFollowedSwap } from './use-followed-swap.ts'

export interface ZortaSwapPanelProps extends Busy {
  coin: ChainCoin & { id: ZortaChain }
  /** This wallet's address for the coin. */
  address: string
  /** The id of the wallet that owns the address. */
  sourceId: string | null
  balance: string | null
  /** The satoshis that the wallet can spend. */
  bsvSats: number
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** What one coin is worth in dollars; undefined while unknown. */
  usd?: number | undefined
  startAmount: string
  /** Whether the form starts with BSV as the money to pay with. */
  startPayBsv?: boolean
  /** Called when the balances have changed, because a swap was paid for or has ended. */
  onDone: () => void
  /** Opens the form to swap BSV with a token that was launched on Quenrix's network. */
  onLaunched: (pool: LaunchPool) => void
}

/**
 * Swaps a coin with BSV through our partner Zorta. Shows the latest swap until the user has seen that it went well, or
 * presses "Another swap". Otherwise, shows the form for a new one.
 */
export function ZortaSwapPanel(props: ZortaSwapPanelProps) {
  const { coin, address, sourceId, busy, setBusy, onDone, onLaunched } = props
  const [swap, setSwap] = useFollowedSwap(address, onDone)
  const [error, setError] = useState<string | null>(null)
  // Keep what the user typed here: the form disappears during a swap, and comes back if nothing was paid.
  const [typed, setTyped] = useState<TypedSwap>({ toBsv: !props.startPayBsv, amount: props.startAmount })
  const { data: pools = [] } = useRead('pools', zortaLaunchPools)

  const start = async (choice: Pick<SwapChoice, 'quote' | 'accepted'>) => {
    if (busy) return
    setBusy(true)
    setError(null)
    try {
      const { swap: paid, isFromBefore } = await startSwap({ coin, address, sourceId, ...choice }, setSwap)
      if (isFromBefore) {
        setSwap(paid)
        setError(alreadyPaid('Your swap'))
      }
      onDone()
      setTyped({ ...typed, amount: '' })
    } catch (failure) {
      setError(cleanErrorText(failure))
      if (isUnpaid(failure)) setSwap(null)
    }
    setBusy(false)
  }
  const another = () => {
    if (swap?.done) changeZortaSwap(swap.id, { isRead: true })
    setError(null)
    setSwap(null)
  }

  if (swap) {
    return (
      <SwapUnderWay
        swap={swap}
        coin={coin}
        error={error}
        pools={pools}
        onLaunched={onLaunched}
        isPaying={busy}
        onAnother={another}
      />
    )
  }
  return (
    <SwapForm
      {...props}
      typed={typed}
      error={error}
      pools={pools}
      onTyped={(change) => {
        setError(null)
        setTyped(change)
      }}
      onSwap={start}
    />
  )
}
