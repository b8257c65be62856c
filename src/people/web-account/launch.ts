// Returns the addresses of the notes service and of the town game. If the wallet can open one of the user's web
// accounts, the address also logs the user in.
import { within } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { WebAccountPorts } from '#common/types/web-account.ts'

const PATIENCE_MS = 6_000

async function signInUrl(home: string, identity: string, ports: WebAccountPorts): Promise<string> {
  const [{ listWebAccountLinks, openKeptWebAccount }, { webAccountHandoffUrl }] = await Promise.all([
    import('./links.ts'),
    import('./hand-over.ts'),
  ])
  const { links } = await listWebAccountLinks(identity, ports)
  for (const link of links.sort((a, b) => b.ts - a.ts)) {
    const account = await openKeptWebAccount(link, ports)
    if (account) return webAccountHandoffUrl(home, account, ports)
  }
  return home
}

async function launchUrl(home: string, identity: string | null, ports: WebAccountPorts): Promise<string> {
  if (!identity) return home
  return within(PATIENCE_MS, signInUrl(home, identity, ports), home).catch(() => home)
}

/** The address of the town game. Never throws. */
export const brevholdUrl = (identity: string | null, ports: WebAccountPorts): Promise<string> =>
  launchUrl(hosts.townGame, identity, ports)

/** The address of the notes service. Never throws. */
export const ombrickHomeUrl = (identity: string | null, ports: WebAccountPorts): Promise<string> =>
  launchUrl(hosts.notesSite, identity, ports)
