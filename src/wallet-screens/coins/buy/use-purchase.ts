import { useEffect, useEffectEvent, useState } from 'react'
import { now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import { useRead } from '#ui/use-read.ts'
import type { BuyableChain } from './buyable.ts'
import { forgetBuy, type KeptBuy, keepBuy, openBuyFor } from './kept-buys.ts'
import { type OnrampStatus, onrampSession, stageOf, startOnrampSession } from './onramp.ts'

const LOOK_MS = 5_000

interface Goods {
  coin: BuyableChain
  /** The address that gets the coins; null when the wallet has none on that chain. */
  address: string | null
  forBsv: boolean
}

/** Starts a purchase by card, and follows it until the coins arrive or the purchase is refused. */
export function usePurchase({ coin, address, forBsv }: Goods, publishable: string, onArrived: () => void) {
  const [followed, setFollowed] = useState<KeptBuy | null>(() => (address && openBuyFor(address, coin, forBsv)) || null)
  const [status, setStatus] = useState<OnrampStatus | null>(null)
  /** The secret with which the buy page can be opened again. It is not stored, so it is gone when the panel closes. */
  const [secret, setSecret] = useState('')
  const { data: heard } = useRead(followed?.id, onrampSession, { every: LOOK_MS })
  const stage = stageOf(status)

  const take = useEffectEvent((news: OnrampStatus) => {
    setStatus(news)
    const reached = stageOf(news)
    if (!followed || reached === 'pay' || reached === 'send') return
    forgetBuy(followed.id)
    setFollowed(null)
    if (reached === 'done') onArrived()
  })
  useEffect(() => {
    if (heard) take(heard)
  }, [heard])

  const openPage = (clientSecret = secret) => {
    const page = new URL('buy.html', hosts.productSite)
    page.hash = `cs=${encodeURIComponent(clientSecret)}&pk=${encodeURIComponent(publishable)}`
    openExternalUrl(page.href)
  }

  return {
    stage,
    status,
    /** Whether to show the form for a new purchase: none is under way, and none has just ended. */
    isNone: followed === null && status === null,
    canOpenPage: stage === 'pay' && secret !== '' && publishable !== '',
    openPage: () => openPage(),
    start: async (dollars: string) => {
      if (!address || !publishable) return
      const { id, clientSecret } = await startOnrampSession(coin, address, dollars)
      const buy: KeptBuy = { id, coin, forBsv, address, at: now() }
      keepBuy(buy)
      setSecret(clientSecret)
      setStatus(null)
      setFollowed(buy)
      openPage(clientSecret)
    },
    forget: () => {
      if (followed) forgetBuy(followed.id)
      setFollowed(null)
      setStatus(null)
      setSecret('')
    },
  }
}

export type Purchase = ReturnType<typeof usePurchase>
