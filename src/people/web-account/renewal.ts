// Keeps linked accounts showing as the user, in the background.
import { now, timeSince } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'

const WEB_RENEW_MS = 43_200_000

/** "1" while the identity at this address has linked accounts. */
export const linkedKey = (identity: string) => `quenrix.webLinked:${identity}`
const renewedKey = (identity: string) => `quenrix.webRenewAt:${identity}`

/** Renews the passes that end soon; looks at most every 12 hours, and only for identities with linked accounts. */
export async function renewLinkedWebAccounts(identity: string): Promise<void> {
  if (readStored(linkedKey(identity)) !== '1') return
  if (timeSince(Number(readStored(renewedKey(identity)) ?? 0)) < WEB_RENEW_MS) return
  // The shell calls this at every unlock, so the code for keys and words is loaded only if it is needed.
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
