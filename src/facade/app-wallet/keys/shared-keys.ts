// Notes which site seals data with which keys, and where it signs the user in. All sites can use the same keys, so the
// user is asked before another site opens that data or signs in there.
import type { KeyArgs } from '../page-args.ts'
import { isSignIn, levelAndName, protocolOf, SEALING_PROTOCOLS } from '../permissions/protected-keys.ts'
import type { AppWalletState } from '../state.ts'

/**
 * How many keys to note for one site. Any page can make up new keys, and the wallet file keeps these notes for good.
 */
const KEYS_PER_SITE = 100
/** Once this many keys are noted for all sites together, only connected sites can add more. */
const KEYS_OF_STRANGERS = 2_000

/** Notes that the site seals under this protocol. */
export function noteSealing(app: AppWalletState, site: string, key: KeyArgs): void {
  // `SEALING_PROTOCOLS` need no note: every site except the maker's own has to ask before it opens anything under them.
  if (!SEALING_PROTOCOLS.has(protocolOf(key))) noteUse(app, site, levelAndName(key))
}

function noteUse({ storage, permissions, onChange }: AppWalletState, site: string, protocol: string): void {
  storage.sealed ??= []
  const known = storage.sealed.find((one) => one.protocol === protocol)
  if (known && (known.sites.includes(site) || known.sites.length > 1)) return
  // Count a site's sign-ins and its sealed data separately, so that one leaves room for the other.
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

/** Asks the user before a site opens what another site may have sealed. A yes covers this site and this protocol. */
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
 * Asks the user before a site signs them in at a server where another site already does. Whoever has such a signature
 * can act as the user there. A yes covers all servers of the other site.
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
      // Name both sites: the one that signed in first may be the hostile one.
      reason: `${site} wants to sign in as you wherever ${first} does. Both could then do anything there that you can.`,
    })
}
