// The work that the app does in the background while a wallet is open.
import { useEffect, useEffectEvent } from 'react'
import { later, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { listCacheClear } from '#common/storage/list-cache.ts'
import { finishBoards } from '#people/boards/buy-board.ts'
import { renewLinkedWebAccounts } from '#people/web-account/renewal.ts'
import { finishDeskSales } from '#pieces/coins/sell-back/desk-sales.ts'
import { forgetWaitingPayments, readWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { prefetchActivity } from '#wallet-screens/activity/use-history.ts'
import { startMapPin } from '#wallet-screens/settings/network/map-pin.ts'
import { openTownGame } from '../open-page.ts'
import { SCREENS } from '../screens.ts'
import type { Shell } from '../shell.ts'

const LOAD_SCREENS_AFTER_MS = 1_000
const PREFETCH_AFTER_MS = 3_000
const ASK_TO_NOTIFY_AFTER_MS = 4_000
const RENEWALS_APART_MS = 60_000
const NOT_KEPT =
  'This device has no room left, so what you change now is lost at the next start: free some space first.'

export function useBackgroundWork({ wallet, focus, refreshing, run, onNote }: Shell): void {
  useEffect(keepWebAccounts, [])
  useEffect(startMapPin, [])
  useEffect(() => void finishDeskSales(), [])
  useEffect(() => void finishBoards(), [])
  useEffect(askToNotify, [])
  useEffect(() => later(LOAD_SCREENS_AFTER_MS, loadScreens), [])

  const openGame = useEffectEvent((address: string) => void run(() => openTownGame(address)))
  useEffect(() => listen('quenrix:game', (address) => openGame(address)), [])

  const tellNotKept = useEffectEvent(() => onNote(NOT_KEPT, true))
  useEffect(() => {
    // Tell the user only once that the device is full. After that, they know.
    const stop = listen('quenrix:not-kept', () => {
      stop()
      tellNotKept()
    })
    return stop
  }, [])

  // Each identity has its own waiting payments. So read them again when the user's identity changes, and forget them
  // when the wallet is locked.
  useEffect(() => {
    const look = () => void readWaitingPayments()
    const stop = listen('quenrix:signer', () => {
      forgetWaitingPayments()
      look()
    })
    // Look again when the user comes back to the app, perhaps because somebody has told them "I have sent it".
    window.addEventListener('focus', look)
    return () => {
      stop()
      window.removeEventListener('focus', look)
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

/** Loads the code of all screens, one after another, so that each opens at once when its button is pressed. */
export async function loadScreens(): Promise<void> {
  // Ignore failures: when a screen is opened, it loads its code again.
  for (const { load } of Object.values(SCREENS)) await load().catch(() => {})
}

/** Renews the passes with which linked web accounts post as the user. */
function keepWebAccounts(): () => void {
  let checked = 0
  const check = async () => {
    checked = now()
    const { address } = await window.quenrix.wallet.identityAddress()
    await renewLinkedWebAccounts(address)
  }
  // Whatever could not be renewed is left to the next check.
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

/** Asks whether the phone may show notifications, but only once until the page is loaded again. */
function askToNotify(): void {
  if (askedToNotify) return
  askedToNotify = true
  // If asking fails, there are simply no notifications.
  const ask = async () => window.quenrix.app.notifyNativeAllowed(true)
  // Firefox and Safari let a page ask only right after a tap.
  later(ASK_TO_NOTIFY_AFTER_MS, () =>
    addEventListener('click', () => void ask().catch(() => {}), { once: true, capture: true }),
  )
}
