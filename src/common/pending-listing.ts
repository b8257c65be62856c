// A classified ad that somebody wants to see, for the screen that shows it: it may be open already, or still load.
import { announce } from './events.ts'

let pending: string | null = null

export function showListing(txid: string): void {
  pending = txid.toLowerCase()
  announce('quenrix:dwelm-show')
}

/** The ad's txid, once. */
export function takePendingListing(): string | null {
  const txid = pending
  pending = null
  return txid
}
