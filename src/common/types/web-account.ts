// Accounts on the sibling web sites.
import type { SignedRecord } from './facade.ts'
import type { SealedBox } from './facade-wallet.ts'

export interface WebAccount {
  username: string
  /** 16 bytes, hex. The account's private key and its recovery words are made from them. */
  entropy: string
}

/** An account that belongs to a wallet identity. */
export interface WebAccountLink {
  username: string
  /** When the account was linked; 0 if unknown. */
  ts: number
  /** Until when the account may act as the identity at the network's sites, in Unix seconds; 0 if it may not. */
  as: number
  /** The account's secret, encrypted for this wallet. */
  kept?: string
}

/** What the functions for web accounts need from a wallet. */
export interface WebAccountPorts {
  /** Unix seconds. */
  now(): number
  /** Signs a record as the user's identity. If that is a HandCash identity, the record also contains a `pass`. */
  sign<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields> & { pass?: unknown }>
  post(path: string, body: object): Promise<Response>
  get?(path: string): Promise<Response>
  /** Encrypts a text so that only this wallet can read it. */
  seal?(text: string): Promise<SealedBox>
  open?(box: string): Promise<string>
}
