// Decides whether to suggest linking a Twetch account.
import { now, within } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { twetchLinksOf } from './links.ts'

const PUT_OFF_MS = 86_400_000
const PATIENCE_MS = 4_000

const linkedKey = (address: string) => `twetch.linked.v1:${address}`
const laterKey = (address: string) => `twetch.linklater.v1:${address}`

export const markTwetchLinked = (address: string, linked: boolean): void => {
  writeStored(linkedKey(address), linked ? '1' : '0')
}

/**
 * Whether to suggest linking an account now: the user has not linked any, and has not put it off in the last 24 hours.
 * False if the network does not answer in time.
 */
export async function shouldOfferTwetchLink(): Promise<boolean> {
  try {
    const { address } = await window.quenrix.wallet.identityAddress()
    if (readStored(linkedKey(address)) === '1') return false
    if (now() - Number(readStored(laterKey(address)) ?? 0) < PUT_OFF_MS) return false
    const links = await within(PATIENCE_MS, twetchLinksOf(address), null)
    if (!links) return false
    markTwetchLinked(address, links.length > 0)
    return links.length === 0
  } catch {
    return false
  }
}

export async function offerTwetchLinkLater(): Promise<void> {
  const { address } = await window.quenrix.wallet.identityAddress()
  writeStored(laterKey(address), String(now()))
}
