// What the wallet keeps about web pages and apps: what they may do, and what they did.

/** Something that a page may do without asking the user. */
export interface PermissionGrant {
  id: string
  /** Host of the page. */
  originator: string
  action: PermissionAction
  /** What exactly was allowed; "app:trusted" for a trusted site. */
  key: string
  /**
   * The id of the wallet that was in use when the user said yes. Missing if they trust the whole site, and in old
   * entries.
   */
  identity?: string
  grantedAt: number
  /** When the permission ends; null if it never does. */
  expiresAt: number | null
  /** How many satoshis the page may still spend without asking. */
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
  /** Reading or deleting what other sites keep for the user, or signing in where another site does. */
  | 'others'

export interface PermissionRequest {
  originator: string
  action: PermissionAction
  /** The question for the user, as a sentence. */
  reason: string
  title?: string
  detail?: string
  /** The satoshis that the request would spend. */
  amount?: number
  /** A small network fee, which `amount` does not contain. */
  fee?: number
  /** A yes is not remembered. */
  once?: boolean
  protocolID?: [level: 0 | 1 | 2, name: string]
  counterparty?: string
  signing?: boolean
  /** With this key, the site could read what was encrypted with it. */
  opening?: boolean
  /** With this key, the site could encrypt something new. */
  sealing?: boolean
  /** The address of the wanted key itself, or of the identity that the key comes from. */
  address?: string
  /** Ask the user even if they have allowed this before. The maker's own sites are not affected. */
  always?: boolean
  /**
   * The people who get a share in addition to what the site asks for. If one of them is new, the user is asked even if
   * the site may spend without asking. The maker's own sites are not affected.
   */
  payees?: { name: string; keys: readonly string[] }
  basket?: string
  certificateType?: string
  /** The fields that the site wants to read in a certificate that another site brought. */
  fields?: readonly string[]
  /** The other site whose data this site wants to read or delete. */
  keptBy?: string
  /** Another site that already signs the user in at the same server. */
  signedInBy?: string
}

export interface PermissionAnswer {
  approved: boolean
  rememberMinutes?: number | null
  /** How many satoshis may be spent without asking again, including this payment. */
  allowance?: number
  trustApp?: boolean
  spendLimit?: number
}

export interface AppWalletStorage {
  /** New actions are added at the front. Those from an added wallet file stand at the end, even if they are newer. */
  actions: AppAction[]
  certificates: AppCertificate[]
  /** The outputs that apps asked the wallet to keep, by outpoint (`<txid>.<vout>`). */
  baskets: Record<string, BasketEntry>
  /** Outputs that sites made and whose scripts name keys, except plain payments. */
  locked?: SiteLocks[]
  /** Under which protocols sites have encrypted something, and at which servers they have signed the user in. */
  sealed?: SealedUnder[]
  /** In the same order as `actions`. */
  twetchLinks?: NotedTwetchLink[]
}

interface SiteLocks {
  site: string
  /**
   * For each outpoint (`<txid>.<vout>`), the keys that the output's script names. Each is given by the first digits of
   * its hash.
   */
  outputs: Record<string, string[]>
}

interface SealedUnder {
  /** The level and name of the protocol, such as "2 tea notes". For a sign-in, the server's key comes after it. */
  protocol: string
  /**
   * Sites that have used the protocol. Two are enough to tell any site whether another one has used it, so no more are
   * kept.
   */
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
  /** The transaction in hex, until it is sent or held back. */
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
  /** The keys to the fields, encrypted for the user. Missing if the site brought none, and in old entries. */
  keyring?: Record<string, string>
  /** The key that encrypted `keyring`, if it was not the certifier's. */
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
  /**
   * The site that asked to keep the output. Other sites, except the maker's own, must ask the user before they remove
   * the entry. Old entries name no site.
   */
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
