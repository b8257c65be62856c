import { useState } from 'react'
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { changeZortaSwap } from '#chains/swap/kept-swaps.ts'
import { type LaunchPool, zortaLaunchPools } from '#chains/swap/offers.ts'
import type { ZortaChain } from '#chains/swap/zorta.ts'
import { cleanErrorText, isUnpaid } from '#common/errors.ts'
import { alreadyPaid } from '#people/paying/pay-kept.ts'
import { useRead } from '#ui/use-read.ts'
import type { Busy } from '../send/use-send-form.ts'
import { type SwapChoice, startSwap } from './start-swap.ts'
import { SwapForm, type TypedSwap } from './swap-form.tsx'
import { SwapUnderWay } from './swap-under-way.tsx'
import { useFollowedSwap } from './use-followed-swap.ts'

export interface ZortaSwapPanelProps extends Busy {
  coin: ChainCoin & { id: ZortaChain }
  /** This wallet's address on the coin's chain, and the wallet that owns it. */
  address: string
  sourceId: string | null
  balance: string | null
  /** BSV that can be paid with, in satoshis. */
  bsvSats: number
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** What one coin is worth in dollars; undefined while unknown. */
  usd?: number | undefined
  startAmount: string
  /** Starts with BSV as the coin to pay with. */
  startPayBsv?: boolean
  /** Called when an order was paid or has ended, since the balances have changed. */
  onDone: () => void
  /** Opens the swap of a coin that was launched on the network. */
  onLaunched: (pool: LaunchPool) => void
}

/** Swaps a coin with BSV through the partner: the form, or the swap that is under way. */
export function ZortaSwapPanel(props: ZortaSwapPanelProps) {
  const { coin, address, sourceId, busy, setBusy, onDone, onLaunched } = props
  const [swap, setSwap] = useFollowedSwap(address, onDone)
  const [error, setError] = useState<string | null>(null)
  // Kept here, since a swap that could not be paid brings the form back with everything that was typed.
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
