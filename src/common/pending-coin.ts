// The coin whose market somebody wants to see. The app that shows it may be open already, or load with the whole desktop.
import { later } from './clock.ts'
import { announce } from './events.ts'

declare global {
  interface Window {
    /** A token id, for the market to open when it starts. */
    __quenrixCoinOpen?: string
    __quenrixOpenApp?: string
  }
}

/** The desktop comes to the front in this time, unless it still has to load. */
const DESKTOP_MS = 60

/** Opens a coin's page in the market of coins. */
export function openCoinMarket(token: string): void {
  window.__quenrixCoinOpen = token
  window.__quenrixOpenApp = 'coins'
  announce('quenrix:tab', 'apps')
  later(DESKTOP_MS, () => {
    announce('quenrix:open-app', { id: 'coins' })
    announce('quenrix:coin-open', { token })
  })
}

/** The token id that was left for the market, once. */
export function takePendingCoin(): string | null {
  const token = window.__quenrixCoinOpen ?? null
  delete window.__quenrixCoinOpen
  return token
}
