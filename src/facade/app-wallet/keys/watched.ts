// Watches the keys that pages may give out as the user's addresses, so that the wallet finds money there. The wallet
// only keeps some thousands of them, so each site has a limit: otherwise, one site could push out another's keys.
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { KeyArgs } from '../page-args.ts'
import { ownerOf } from '../permissions/originators.ts'
import type { Permissions } from '../permissions/while-there.ts'

/** How many new keys to watch for the owner of a site before the user is asked. */
const KEYS_UNASKED = 300
const KEYS_CONNECTED = 1_000

interface Watching {
  wallet: MasterWallet
  permissions: Permissions
}

/**
 * Watches a key, and asks the user first if the site already has many. Returns false if the key was watched already, or
 * if the wallet has no room for it.
 */
export async function watchKey(
  { wallet, permissions }: Watching,
  site: string,
  key: KeyArgs,
  addressOf: () => string | Promise<string>,
): Promise<boolean> {
  const { contents } = wallet
  const owner = ownerOf(site)
  contents.pageKeys ??= []
  const row = contents.pageKeys.find((one) => one.owner === owner) ?? { owner, watched: 0, allowed: 0 }
  const isConnected = () => permissions.isConnected(site)
  const isMany = () => row.watched >= Math.max(row.allowed, isConnected() ? KEYS_CONNECTED : KEYS_UNASKED)
  while (isMany() && !wallet.lookupKey(await addressOf())) {
    const { watched } = row
    await permissions.require({
      originator: site,
      action: 'identity',
      always: isConnected(),
      reason: `${site} wants another address of yours. Pages of ${owner} would then have more than ${watched} addresses. Each one makes your wallet a little slower, and those of other sites may be forgotten.`,
    })
    // Several calls can share one yes. Together, they get no more keys than one of them would.
    row.allowed = Math.max(row.allowed, watched + KEYS_CONNECTED)
  }
  if (!wallet.rememberDerivedKey(key.protocolID, key.keyID, key.counterparty ?? 'self')) return false
  if (row.watched++ === 0) contents.pageKeys.push(row)
  return true
}
