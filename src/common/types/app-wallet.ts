// What the wallet keeps about web pages and apps: what they may do, and what they did.

/** A remembered answer to a permission prompt. */
export interface PermissionGrant {
  id: string
  /** Host of the page. */
  originator: string
  action: PermissionAction
  /** What exactly was allowed; "app:trusted" for a trusted site. */
  key: string
  /** The wallet that was in use; missing for a trusted site, and for what older versions allowed. */
  identity?: string
  grantedAt: number
  /** null: never. */
  expiresAt: number | null
  /** Satoshis left of an allowance. */
  remaining?: number
}

type PermissionAction =
  | 'app'
  | 'guarded'
  | 'protocol'
  | 'basket'
  | 'certificate'
  | 'spending'
  | 'identity'
  | 'addresses'
  /** What other sites keep for the user. */
  | 'others'

export interface PermissionRequest {
  originator: string
  action: PermissionAction
  /** The sentence for the user. */
  reason: string
  title?: string
  detail?: string
  /** The satoshis that the request would spend. */
  amount?: number
  /** A network fee that the dialog does not name, because it is small. */
  fee?: number
  /** The answer counts for this request only. */
  once?: boolean
  protocolID?: [level: 0 | 1 | 2, name: string]
  counterparty?: string
  signing?: boolean
  /** The key would open what was sealed with it. */
  opening?: boolean
  /** The key would seal something new. */
  sealing?: boolean
  /** The address that a wanted key pays to, or the address of the identity that the key comes from. */
  address?: string
  /** Ask the user, whatever they allowed before. Only the maker's own sites are exempt. */
  always?: boolean
  /**
   * Who is paid besides what the site asks for. As long as one of them is new to the user, the user is asked, except on
   * the maker's own sites.
   */
  payees?: { name: string; keys: readonly string[] }
  basket?: string
  certificateType?: string
  /** The fields that this site would read in a certificate from another site. */
  fields?: readonly string[]
  /** The site whose things this one would read or delete. */
  keptBy?: string
  /** The site that already signs the user in where this one wants to. */
  signedInBy?: string
}

export interface PermissionAnswer {
  approved: boolean
  rememberMinutes?: number | null
  /** Satoshis that may be spent without asking again. */
  allowance?: number
  trustApp?: boolean
  spendLimit?: number
}

export interface AppWalletStorage {
  /** Newest first. */
  actions: AppAction[]
  certificates: AppCertificate[]
  /** By outpoint, written with a dot. */
  baskets: Record<string, BasketEntry>
  /** Outputs that sites locked with keys of the identity, except plain payments. */
  locked?: SiteLocks[]
  /** The protocols under which sites sealed something, and the servers at which they signed in. */
  sealed?: SealedUnder[]
  /** Newest first. */
  twetchLinks?: NotedTwetchLink[]
}

interface SiteLocks {
  site: string
  /** By outpoint, written with a dot: the keys that the output's script names, by the first digits of their hashes. */
  outputs: Record<string, string[]>
}

interface SealedUnder {
  /** For a sign-in, the key of the server follows. */
  protocol: string
  /** At most two sites: that is enough to know, for any site, whether there is another one. */
  sites: string[]
}

/** A transaction that an app made or brought in. */
export interface AppAction {
  txid: string
  description: string
  labels: string[]
  /** Below 0 for money that left. */
  satoshis: number
  status: 'nosend' | 'unproven' | 'failed'
  isOutgoing: boolean
  createdAt: number
  /** The transaction, hex; only as long as signatures are missing. */
  rawTx?: string
  /** Address of the identity that the transaction was made with; missing in old entries. */
  identity?: string
}

export interface AppCertificate {
  type: string
  subject: string
  serialNumber: string
  certifier: string
  revocationOutpoint: string
  fields: Record<string, string>
  signature: string
  /** What opens the fields, sealed for the user; missing in older entries. */
  keyring?: Record<string, string>
  /** Whose key sealed the keyring, when it was not the certifier's. */
  revealer?: string
  /** The site that brought the certificate; missing in older entries. */
  site?: string
}

/** An output that an app asked to keep. */
export interface BasketEntry {
  basket: string
  tags: string[]
  description: string
  customInstructions?: string
  /** Missing in old entries. */
  satoshis?: number
  /** Address of the identity that the output was kept for; missing in old entries. */
  identity?: string
  /** The site that asked to keep the output; missing in old entries, which count as another site's. */
  site?: string
}

export interface TwetchLink {
  user: number
  name?: string | null
  account: string | null
  nft: string | null
  /** Unix seconds. */
  t: number
  /** The transaction that asserts the link. */
  txid: string
  via: 'payment' | 'keys'
}

export interface NotedTwetchLink extends Omit<TwetchLink, 'name'> {
  /** The identity address that the link was noted for. */
  identity: string
  /** The link was undone. */
  un?: true
}
