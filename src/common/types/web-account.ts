// Accounts on the sibling web sites.
import type { SignedRecord } from './facade.ts'
import type { SealedBox } from './facade-wallet.ts'

export interface WebAccount {
  username: string
  /** 16 bytes, hex: everything else about the account follows from them. */
  entropy: string
}

/** An account that belongs to a wallet identity. */
export interface WebAccountLink {
  username: string
  /** When the account was linked; 0 if unknown. */
  ts: number
  /** Until when the account is shown as the identity, in Unix seconds; 0 if never. */
  as: number
  /** The account, sealed to this wallet. */
  kept?: string
}

/** What the functions for web accounts need from a wallet. */
export interface WebAccountPorts {
  /** Unix seconds. */
  now(): number
  /** Signs as the wallet's identity. A signer that speaks through a pass adds `pass`. */
  sign<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields> & { pass?: unknown }>
  post(path: string, body: object): Promise<Response>
  get?(path: string): Promise<Response>
  /** Seals a text for the wallet itself. */
  seal?(text: string): Promise<SealedBox>
  open?(box: string): Promise<string>
}
