// Any site can use the keys of any other site. So the wallet notes which site seals data with which keys, and where it
// signs the user in. If another site then wants the same, the user is asked.
import type { KeyArgs } from '../page-args.ts'
import { isSignIn, levelAndName, protocolOf, SEALING_PROTOCOLS } from '../permissions/protected-keys.ts'
import type { AppWalletState } from '../state.ts'

/**
 * How many keys to note for one site, and how many in all before only connected sites can add any. The notes stay in
 * the wallet file for good, and any page can make up new keys.
 */
const KEYS_PER_SITE = 100
const KEYS_OF_STRANGERS = 2_000

/** Notes that the site seals under this protocol. */
export function noteSealing(app: AppWalletState, site: string, key: KeyArgs): void {
  // Under these protocols, every site has to ask before it opens anything.
  if (!SEALING_PROTOCOLS.has(protocolOf(key))) noteUse(app, site, levelAndName(key))
}

function noteUse({ storage, permissions, onChange }: AppWalletState, site: string, protocol: string): void {
  storage.sealed ??= []
  const known = storage.sealed.find((one) => one.protocol === protocol)
  if (known && (known.sites.includes(site) || known.sites.length > 1)) return
  // Sign-ins are counted apart: a site that signs in at many servers must still have room for what it seals.
  const isLike = (one: string) => isSignIn(one) === isSignIn(protocol)
  const own = storage.sealed.filter((one) => one.sites.includes(site) && isLike(one.protocol)).length
  const isFull = storage.sealed.length >= KEYS_OF_STRANGERS && !permissions.isConnected(site)
  if (own >= KEYS_PER_SITE || isFull) return
  if (known) known.sites.push(site)
  else storage.sealed.push({ protocol, sites: [site] })
  onChange()
}

const usersOf = ({ storage }: AppWalletState, protocol: string): readonly string[] =>
  storage.sealed?.find((one) => one.protocol === protocol)?.sites ?? []

/** Asks before a site opens what another site may have sealed: once for each site and protocol. */
export async function requireOpening(app: AppWalletState, site: string, key: KeyArgs): Promise<void> {
  const other = usersOf(app, levelAndName(key)).find((one) => one !== site)
  if (other === undefined) return
  await app.permissions.require({
    originator: site,
    action: 'others',
    protocolID: key.protocolID,
    reason: `${site} wants to open what ${other}, or other sites with the same keys, sealed for you.`,
  })
}

/**
 * Asks before a site signs the user in where another site already does. Servers know the user by such signatures, and a
 * site could ask for one to pass it on. So only the first site at a server need not ask. A yes covers all servers of
 * that first site: people know sites, not their servers.
 */
export async function requireSignIn(app: AppWalletState, site: string, key: KeyArgs): Promise<void> {
  const protocol = levelAndName(key)
  if (!isSignIn(protocol)) return
  const atServer = `${protocol} ${(key.counterparty ?? '').toLowerCase()}`
  const [first] = usersOf(app, atServer)
  if (first === undefined) noteUse(app, site, atServer)
  else if (first !== site)
    await app.permissions.require({
      originator: site,
      action: 'others',
      signedInBy: first,
      // Say both names: the first site may be the one that has no business there.
      reason: `${site} wants to sign in as you wherever ${first} does. Both could then do anything there that you can.`,
    })
}
