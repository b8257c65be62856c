// What goes on behind the screens from unlock to lock.
import { useEffect, useEffectEvent } from 'react'
import { later, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { listCacheClear } from '#common/list-cache.ts'
import { renewLinkedWebAccounts } from '#people/web-account/renewal.ts'
import { prefetchActivity } from '#wallet-screens/activity/use-history.ts'
import { forgetWaitingPayments, readWaitingPayments } from '#wallet-screens/receive/waiting-payments.ts'
import { startMapPin } from '#wallet-screens/settings/network/map-pin.ts'
import { finishDeskSales } from '#wallet-screens/tokens/sell-back/desk-sales.ts'
import type { Toast } from '../bottom-bar.tsx'
import { openLaunchLinks, openPage, openTownGame } from '../open-page.ts'
import { SCREENS } from '../screens.ts'
import type { Shell } from '../shell.ts'
import { startAppsWork } from './apps-work.ts'
import { watchIncomingMoney } from './incoming-money.ts'

const LOAD_SCREENS_AFTER_MS = 1_000
const PREFETCH_AFTER_MS = 3_000
const ASK_TO_NOTIFY_AFTER_MS = 4_000
const RENEWALS_APART_MS = 60_000

/** Starts it all; `tell` shows for a moment what came in. */
export function useBackgroundWork({ wallet, focus, refreshing, run, go }: Shell, tell: (toast: Toast) => void): void {
  useEffect(() => watchIncomingMoney(({ title, body = '' }) => tell({ title, body, tab: 'assets' })), [tell])
  useEffect(keepWebAccounts, [])
  useEffect(startMapPin, [])
  useEffect(startAppsWork, [])
  useEffect(() => void finishDeskSales(), [])
  useEffect(askToNotify, [])
  useEffect(() => later(LOAD_SCREENS_AFTER_MS, loadScreens), [])

  const openLinks = useEffectEvent(() => void run(openLaunchLinks))
  const openAddress = useEffectEvent((address: string) => void run(() => openPage(address)))
  const openGame = useEffectEvent((address: string) => void run(() => openTownGame(address)))
  const openNote = useEffectEvent((app: string) => app === 'wallet' && go('assets'))
  useEffect(() => {
    openLinks()
    const stops = [
      listen('quenrix:open-url', openLinks),
      listen('quenrix:game', openGame),
      listen('quenrix:open', (asked) => {
        const address = typeof asked === 'string' ? asked : asked.url
        if (/^https?:/i.test(address)) openAddress(address)
      }),
      listen('quenrix:note-open', ({ app }) => openNote(app)),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])

  // Another identity has other payments; after the lock nobody has any.
  useEffect(() => {
    const stop = listen('quenrix:signer', () => {
      forgetWaitingPayments()
      void readWaitingPayments()
    })
    return () => {
      stop()
      forgetWaitingPayments()
      listCacheClear()
    }
  }, [])

  const settled = wallet.balances.length > 0 && !refreshing
  useEffect(() => {
    if (!settled) return
    return later(PREFETCH_AFTER_MS, async () => {
      await prefetchActivity(focus === null ? null : [focus], 12)
      await prefetchActivity(null, 40)
    })
  }, [settled, focus])
}

/** One after another, so that none is still to come when its button is pressed. */
async function loadScreens(): Promise<void> {
  // What could not be loaded now says so when it is opened.
  for (const { load } of Object.values(SCREENS)) await load().catch(() => {})
}

/** Keeps the identity's linked web accounts showing as the user. */
function keepWebAccounts(): () => void {
  let checked = 0
  const check = async () => {
    checked = now()
    const { address } = await window.quenrix.wallet.identityAddress()
    await renewLinkedWebAccounts(address)
  }
  // It renews what it can; the next check takes the rest.
  const quietly = () => void check().catch(() => {})
  const onFocus = () => {
    if (now() - checked >= RENEWALS_APART_MS) quietly()
  }
  quietly()
  window.addEventListener('focus', onFocus)
  const stop = listen('quenrix:signer', quietly)
  return () => {
    window.removeEventListener('focus', onFocus)
    stop()
  }
}

let askedToNotify = false

/** Asks once a page whether the phone may show notifications. */
function askToNotify(): void {
  if (askedToNotify) return
  askedToNotify = true
  // A phone that cannot be asked shows no notifications.
  const ask = async () => window.quenrix.app.notifyNativeAllowed(true)
  later(ASK_TO_NOTIFY_AFTER_MS, () => void ask().catch(() => {}))
}
