// What the wallet keeps about web pages and apps: what they may do, and what they did.

/** A remembered answer to a permission prompt. */
export interface PermissionGrant {
  id: string
  /** Host of the page. */
  originator: string
  action: PermissionAction
  /** What exactly was allowed; "app:trusted" for a trusted site. */
  key: string
  /** The wallet that was in front; missing for a trusted site, and for what was allowed by older versions. */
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
  /** Satoshis it would spend. */
  amount?: number
  /** A network fee too small to be named beside them. */
  fee?: number
  /** The answer is for this request alone. */
  once?: boolean
  protocolID?: [level: 0 | 1 | 2, name: string]
  counterparty?: string
  signing?: boolean
  /** The key would open what was sealed with it. */
  opening?: boolean
  /** The key would seal something new. */
  sealing?: boolean
  /** Whose key it is: the address that it pays to, or that of the identity it comes from. */
  address?: string
  /** Asked whatever was allowed before, but for the maker's own sites. */
  always?: boolean
  /** Who is paid beside what the site asks for. The same while the user has not heard of one of them. */
  payees?: { name: string; keys: readonly string[] }
  basket?: string
  certificateType?: string
  /** What a certificate from another site says that this one would read. */
  fields?: readonly string[]
  /** The site that signs the user in where this one wants to. */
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
  /** What sites locked with keys of the identity, beside plain payments. */
  locked?: SiteLocks[]
  /** Under which protocols sites sealed something, or signed in at which servers. */
  sealed?: SealedUnder[]
  /** Newest first. */
  twetchLinks?: NotedTwetchLink[]
}

interface SiteLocks {
  site: string
  /** By outpoint, written with a dot: the keys that its script names, by the first digits of their hashes. */
  outputs: Record<string, string[]>
}

interface SealedUnder {
  /** With the key of the server where it signs in. */
  protocol: string
  /** Two at most: that is enough to know of any site whether there is another. */
  sites: string[]
}

/** A transaction that an app made or brought in. */
export interface AppAction {
  txid: string
  description: string
  labels: string[]
  /** Below 0 for what left. */
  satoshis: number
  status: 'nosend' | 'unproven' | 'failed'
  isOutgoing: boolean
  createdAt: number
  /** Only while it waits for signatures. */
  rawTx?: string
  /** Address of the identity that it was made with; missing in old entries. */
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
  /** What opens the fields, sealed for the user; missing in those that were kept before. */
  keyring?: Record<string, string>
  /** Whose key sealed the keyring, when it was not the certifier's. */
  revealer?: string
  /** Who brought it; missing in those that were kept before. */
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
  /** Address of the identity that it was kept for; missing in old entries. */
  identity?: string
  /** Who had it kept; missing in old entries, which count as another site's. */
  site?: string
}

export interface TwetchLink {
  user: number
  name?: string | null
  account: string | null
  nft: string | null
  /** Unix seconds. */
  t: number
  /** The transaction that asserts it. */
  txid: string
  via: 'payment' | 'keys'
}

export interface NotedTwetchLink extends Omit<TwetchLink, 'name'> {
  /** The identity address it was noted for. */
  identity: string
  /** The link was undone. */
  un?: true
}
