// Renews, in the background, the passes with which linked web accounts post as the user.
import { now, timeSince } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'

const WEB_RENEW_MS = 43_200_000

/** The storage key whose value is "1" if the identity had linked accounts when this device last listed them. */
export const linkedKey = (identity: string) => `quenrix.webLinked:${identity}`
const renewedKey = (identity: string) => `quenrix.webRenewAt:${identity}`

/**
 * Renews passes that end soon. Does nothing if this device knows of no linked accounts, or if this was done in the last
 * 12 hours.
 */
export async function renewLinkedWebAccounts(identity: string): Promise<void> {
  if (readStored(linkedKey(identity)) !== '1') return
  if (timeSince(Number(readStored(renewedKey(identity)) ?? 0)) < WEB_RENEW_MS) return
  // This function is called often, so only load the large modules if they are needed.
  const [{ listWebAccountLinks }, { renewShowAsMe }, { walletWebAccountPorts }] = await Promise.all([
    import('./links.ts'),
    import('./show-as-me.ts'),
    import('./ports.ts'),
  ])
  const ports = walletWebAccountPorts()
  const listed = await listWebAccountLinks(identity, ports).catch(() => null)
  if (!listed) return
  for (const link of listed.links) await renewShowAsMe(identity, link, ports).catch(() => false)
  writeStored(renewedKey(identity), String(now()))
}
