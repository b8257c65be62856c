// Makes assets for tests and for the control page, paid from the faucet. They wait for a block like any payment.
import { inscriptionScriptHex, type MapLabels } from '#chain/scripts/inscriptions/write.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { keyHashOf } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { BSV20_TYPE } from '#chain/tokens/read-token.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { hashOfAddress, lockOfHash } from './ledger/address.ts'
import type { Ledger } from './ledger/ledger.ts'
import { fundAddressOf } from './services/ordinals/tokens.ts'

const B_PROTOCOL = '19HxigV4QyBv3tHpQVcUEQyq1pzZVdoAut'

export interface NewInscription {
  contentType?: string
  body?: string | Uint8Array
  /** Labels. If a value is a record, as for `subTypeData`, it is written as JSON. */
  map?: Readonly<Record<string, unknown>>
}

const bytesOf = (body: string | Uint8Array) => (typeof body === 'string' ? utf8(body) : body)

/** Labels as an inscription carries them. */
export const labelsOf = (map: NewInscription['map']): MapLabels =>
  Object.fromEntries(
    Object.entries(map ?? {}).map(([key, value]) => [
      key,
      typeof value === 'object' ? JSON.stringify(value) : String(value),
    ]),
  )

/** Makes inscriptions at an address, all in one transaction; returns their outpoints. */
export function inscribeMany(ledger: Ledger, address: string, pieces: readonly NewInscription[]): string[] {
  const payments = pieces.map(({ contentType = 'text/plain', body = 'hello', map }) => ({
    script: fromHex(inscriptionScriptHex(address, contentType, bytesOf(body), labelsOf(map))),
    satoshis: 1,
  }))
  const { txid } = ledger.pay(payments)
  return pieces.map((_, vout) => `${txid}_${vout}`)
}

export const inscribe = (ledger: Ledger, address: string, piece: NewInscription = {}): string =>
  inscribeMany(ledger, address, [piece])[0] ?? ''

interface NewToken {
  sym?: string
  /** In the smallest unit. */
  amt?: string | number | bigint
  dec?: number
  icon?: string
  /** How many of its outputs the index is paid to confirm; 100 when missing. */
  indexed?: number
}

/** Makes a BSV-21 token, all of it at one address; returns its id. */
export function makeToken(ledger: Ledger, address: string, token: NewToken = {}): string {
  const { sym = 'GOLD', amt = 1_000_000, dec = 0, icon, indexed = 100 } = token
  const deploy = { p: 'bsv-20', op: 'deploy+mint', sym, amt: String(amt), dec: String(dec), ...(icon && { icon }) }
  const id = inscribe(ledger, address, { contentType: BSV20_TYPE, body: JSON.stringify(deploy) })
  if (indexed > 0) ledger.pay(fundAddressOf(id), indexed * 1000)
  return id
}

export interface NewSigil {
  /** The description that it carries: `name`, `number`, `image`, `attributes` and the like. */
  metadata?: Readonly<Record<string, unknown>>
  /**
   * Version 1 only: the collection's id at Twetch's market, in hex. When missing, `metadata.collection` stands in for
   * it.
   */
  collectionId?: string
  /** Makes it a version-2 Sigil, which only this issuer (public key, hex) and the owner together can move. */
  issuer?: string
  satoshis?: number
}

/** The script of a Sigil at an address. */
export function sigilScript(address: string, { metadata = {}, collectionId, issuer }: NewSigil): Uint8Array {
  const owner = keyHashOf(address)
  const text = JSON.stringify(metadata)
  if (issuer) {
    const lock = writeScript(OP.DUP, OP.HASH160, owner, OP.EQUALVERIFY, 0x52, 0x7c, fromHex(issuer), 0x52)
    return Uint8Array.of(...lock, OP.CHECKMULTISIG, ...writeScript(OP.RETURN, text))
  }
  const collection = hash160(collectionId ? fromHex(collectionId) : utf8(String(metadata.collection ?? '')))
  const asked = writeScript(OP.HASH160, collection, OP.EQUALVERIFY)
  return Uint8Array.of(...asked, ...lockOfHash(hashOfAddress(address, 'main') ?? ''), ...writeScript(OP.RETURN, text))
}

/** Makes a Sigil at an address; returns its outpoint. */
export function makeSigil(ledger: Ledger, address: string, sigil: NewSigil = {}): string {
  const { txid } = ledger.pay([{ script: sigilScript(address, sigil), satoshis: sigil.satoshis ?? 1000 }])
  return `${txid}_0`
}

/** Stores a file with the B protocol; returns its txid. */
export function storeFile(ledger: Ledger, contentType: string, body: string | Uint8Array): string {
  const script = writeScript(OP.FALSE, OP.RETURN, B_PROTOCOL, bytesOf(body), contentType, 'binary')
  return ledger.pay([{ script, satoshis: 0 }]).txid
}
