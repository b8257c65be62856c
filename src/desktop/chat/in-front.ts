import { useEffect, useState } from 'react'
import { onchainAppAddress } from '#people/sites/chain-apps.ts'
import type { DesktopWindow } from '../windows/window.ts'
import { changeChat } from './chat.ts'

/**
 * Whether the window on top shows the whole chat, which is a site on chain. Also notes in `hasSite` whether such a site
 * is known.
 */
export function useIsChatInFront(top: DesktopWindow | undefined): boolean {
  const [site, setSite] = useState<string | null>(null)
  useEffect(() => {
    let here = true
    void onchainAppAddress('varnok').then((outpoint) => {
      if (!here) return
      setSite(outpoint && `chain:${outpoint}`)
      changeChat({ hasSite: outpoint !== null })
    })
    return () => {
      here = false
    }
  }, [])
  const { tabs = [], shown } = top?.browser ?? {}
  const address = tabs.find(({ id }) => id === shown)?.url
  return site !== null && address?.toLowerCase().split('#')[0] === site
}
