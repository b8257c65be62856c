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

export type PermissionAction =
  'app' | 'guarded' | 'protocol' | 'basket' | 'certificate' | 'spending' | 'identity' | 'addresses'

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
  /** Whose key it is: the address that it pays to, or that of the identity it comes from. */
  address?: string
  /** Asked whatever was allowed before, but for the maker's own sites. */
  always?: boolean
  basket?: string
  certificateType?: string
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
  /** Newest first. */
  twetchLinks?: NotedTwetchLink[]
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
