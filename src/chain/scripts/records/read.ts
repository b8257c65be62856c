// Says what a transaction's outputs hold: records of the apps, inscriptions, and pieces or tokens for sale.
import { fromHex } from '#common/bytes.ts'
import { parseJson } from '#common/json.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import { addressOf, addressOfHash } from '../../keys/address.ts'
import { isPublicKey } from '../../keys/curve.ts'
import { bareKeyIn } from '../bare-key.ts'
import { hasEnvelope, readEnvelope, readMapSet } from '../inscriptions/read.ts'
import { isOrdLockV1 } from '../listings/ordlock-v1.ts'
import { isOrdLockV2 } from '../listings/ordlock-v2.ts'
import { OP } from '../opcodes.ts'
import { addressOfP2pkh, findP2pkh } from '../p2pkh.ts'
import { isPush, pushText, type Script, type ScriptItem, scriptBytes, scriptPushes } from '../walk.ts'
import { CITY_FUNDS_KIND, fundedParcelIn } from './city-funds.ts'
import { advertisedIn, MAILBOX_AD_KIND } from './mailbox-ad.ts'
import { PROTOCOL_TAG } from './protocol-tag.ts'

type Fields = Readonly<Record<string, unknown>>

export interface ReadRecord {
  /** The record's kind, for example "morvik-post". */
  readonly tag: string
  readonly record: Fields | null
  /** The address of the identity that the record names. */
  readonly author: string | null
}

/** What an output says about the token in it. Missing texts are empty. */
export interface TokenMove {
  readonly op: string
  /** In the smallest unit. */
  readonly amt: string
  readonly tick: string
  readonly id: string
  /** Only a new token names its decimals. */
  readonly dec?: number
}

export interface ReadInscription {
  /** Empty if the inscription names none. */
  readonly contentType: string
  readonly map: Readonly<Record<string, string>> | null
  readonly token: TokenMove | null
  readonly owner: string | null
}

export interface TxInside {
  readonly records: readonly ReadRecord[]
  readonly inscriptions: readonly ReadInscription[]
  /** Whether an output offers a piece or tokens for sale. */
  readonly listing: boolean
}

interface ReadOutput {
  readonly record?: ReadRecord
  readonly inscription?: ReadInscription
  readonly listing?: true
}

const KIND = /^(morvik|varnok|maze)-[a-z0-9-]{1,40}$/
const SEALED_KIND = 'void-whisper'
const NAMED_KINDS = new Set(['world-standings', SEALED_KIND])

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A scalar as text; an empty text for anything else. */
const textOf = (value: unknown): string => (value === undefined || typeof value === 'object' ? '' : String(value))

// How many authors' addresses to remember. The same few people write most of the records that a wallet reads.
const AUTHORS_KEPT = 2000
const authors = new Map<string, string | null>()

/** The address of the identity in a record's `pub`, or null. Does not check the signature. */
export function authorOf(record: Fields | null): string | null {
  const pub = record?.pub
  if (typeof pub !== 'string' || pub.length !== 66) return null
  const known = authors.get(pub)
  if (known !== undefined) return known
  if (!/^0[23][0-9a-f]{64}$/i.test(pub)) return null
  const key = fromHex(pub)
  const author = isPublicKey(key) ? addressOf(key) : null
  if (authors.size >= AUTHORS_KEPT) authors.clear()
  authors.set(pub, author)
  return author
}

/**
 * The address that holds an output with a plain lock or a bare key. An inscription may stand next to the plain lock.
 * For tokens on sale, this is the seller's address. Null for any other lock.
 */
export function ownerOfScript(lock: Script): string | null {
  const script = scriptBytes(lock)
  const key = bareKeyIn(script)
  if (key) return addressOf(key)
  const hash = hasEnvelope(script) ? findP2pkh(script) : null
  return hash ? addressOfHash(hash) : addressOfP2pkh(script)
}

/** Whether the output offers a piece or tokens for sale. */
export function isListingScript(lock: Script): boolean {
  const script = scriptBytes(lock)
  return isOrdLockV1(script) || isOrdLockV2(script)
}

const PARTY_LOCK_BYTES = 105

/** Whether any two of three keys open the output. Party mode locks deeds in this way. */
export function isPartyLock(lock: Script): boolean {
  const script = scriptBytes(lock)
  const [keysNeeded] = script
  const [keys, check] = script.subarray(-2)
  const isOf = keysNeeded === OP.ONE + 1 && keys === OP.ONE + 2 && check === OP.CHECKMULTISIG
  return isOf && script.length === PARTY_LOCK_BYTES
}

/** The record after an OP_RETURN, with or without the wallet's tag in front of it. */
function readRecord(script: Uint8Array, from: number): ReadRecord | null {
  const pushes = scriptPushes(script, from).filter(isPush)
  if (pushes.length >= 3 && pushText(script, pushes[0], 16) === PROTOCOL_TAG) pushes.shift()
  const [kind, body] = pushes
  const tag = pushText(script, kind, 64)
  const parcel = body ? null : fundedParcelIn(tag ?? '')
  if (parcel) return { tag: CITY_FUNDS_KIND, record: { parcel }, author: null }
  if (tag === null || !body || !(KIND.test(tag) || NAMED_KINDS.has(tag))) return null
  if (tag === SEALED_KIND) return { tag, record: null, author: null }
  const json = parseJson(pushText(script, body, 200_000) ?? '')
  const record = isFields(json) ? json : null
  return { tag, record, author: authorOf(record) }
}

function readToken(script: Uint8Array, contentType: string, body: ScriptItem | null): TokenMove | null {
  if (!/^application\/bsv-20/i.test(contentType)) return null
  const json = parseJson(pushText(script, body ?? undefined, 1999) ?? '')
  if (!isFields(json) || (json.p !== 'bsv-20' && json.p !== 'bsv-21')) return null
  const { op, amt, tick, sym, id, dec } = json
  const decimals = json.tick === undefined ? decimalsIn(dec) : 0
  return {
    op: textOf(op),
    amt: textOf(amt),
    tick: textOf(tick ?? sym),
    id: textOf(id),
    ...(decimals > 0 && { dec: decimals }),
  }
}

function readInscription(script: Uint8Array): ReadInscription {
  const items = scriptPushes(script)
  const envelope = readEnvelope(script, items)
  const contentType = pushText(script, envelope?.contentType ?? undefined, 200) ?? ''
  return {
    contentType,
    map: readMapSet(script, items, envelope?.end ?? 0),
    token: readToken(script, contentType, envelope?.body ?? null),
    owner: ownerOfScript(script),
  }
}

/**
 * What an output holds; an empty object if nothing in it is known. For a listing, this does not say what is for sale.
 */
export function readOutputScript(lock: Script): ReadOutput {
  const script = scriptBytes(lock)
  const returnAt = script[0] === OP.FALSE ? 1 : 0
  if (script[returnAt] === OP.RETURN) {
    const record = readRecord(script, returnAt + 1)
    return record ? { record } : {}
  }
  const advertised = advertisedIn(script)
  if (advertised) return { record: { tag: MAILBOX_AD_KIND, record: null, author: advertised } }
  if (isListingScript(script)) return { listing: true }
  return hasEnvelope(script) ? { inscription: readInscription(script) } : {}
}

/** What a transaction holds, by its output scripts. */
export function insideOfScripts(scripts: readonly Script[]): TxInside {
  const outputs = scripts.map(readOutputScript)
  return {
    records: outputs.flatMap(({ record }) => record ?? []),
    inscriptions: outputs.flatMap(({ inscription }) => inscription ?? []),
    listing: outputs.some(({ listing }) => listing),
  }
}

/**
 * What a transaction holds, by the rows of the reader's index. A row with a tag "map:…" stands for an inscription's
 * labels. No row tells of a listing, so `listing` is always false.
 */
export function insideOfRecords(rows: readonly ReadRecord[]): TxInside {
  const isLabels = ({ tag }: ReadRecord) => tag.startsWith('map:')
  return {
    records: rows.filter((row) => !isLabels(row)),
    inscriptions: rows.filter(isLabels).map(({ record, author }) => ({
      contentType: '',
      map: Object.fromEntries(
        Object.entries(record ?? {}).flatMap(([name, value]) =>
          value === null || typeof value === 'object' ? [] : [[name, String(value)]],
        ),
      ),
      token: null,
      owner: author,
    })),
    listing: false,
  }
}
