// Checks the requests to Twetch that pages bring to be signed. Only two kinds are accepted.
import { Transaction } from '@bsv/sdk'
import { isHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'

const FRESH_MS = 600_000

/** Tells Twetch who has a collectible now. */
interface TransferRequest {
  /** 32 bytes as hex. */
  collection: string
  number: number
  txid: string
}

const isFresh = (time: string): boolean => /^\d{13}$/.test(time) && Math.abs(Number(time) - now()) <= FRESH_MS
const NOT_NOW = 'is not timed now (its time must be within ten minutes, in milliseconds)'

const noTransfer = (why: string): Failure =>
  new Failure(
    'refused',
    `Quenrix signs a Twetch request only for a Derev transfer this wallet just made, and this one ${why}. Nothing was signed.`,
  )
export const keyGone = (): Failure => noTransfer('was signed by a key this wallet no longer holds')

export function readTransfer(message: string, user: number): TransferRequest {
  const lines = message.split('\n')
  const [method = '', path = '', signer = '', time = '', text = ''] = lines
  if (lines.length !== 5) throw noTransfer('is not five lines (method, path, user, time, body)')
  if (method !== 'POST' || path !== '/v1/tokens/transfer')
    throw noTransfer(`is ${method} ${path}, not POST /v1/tokens/transfer`)
  if (signer !== String(user)) throw noTransfer(`is for Twetch user ${signer}, not ${user}`)
  if (!isFresh(time)) throw noTransfer(NOT_NOW)
  const body = parseJson(text)
  if (typeof body !== 'object' || body === null) throw noTransfer('has a body that is not JSON')
  const [userId, collection, number, txHex] = ['userId', 'collection', 'number', 'txHex'].map((name) =>
    pick(body, name),
  )
  if (text !== JSON.stringify({ userId, collection, number, txHex }))
    throw noTransfer('has a body other than JSON.stringify({ userId, collection, number, txHex }), in that order')
  if (userId !== user) throw noTransfer(`names user ${userId} in its body`)
  if (typeof collection !== 'string' || !/^[0-9a-f]{64}$/.test(collection))
    throw noTransfer('names no collection id (64 hex characters)')
  if (typeof number !== 'number' || !Number.isSafeInteger(number) || number < 0) throw noTransfer('names no number')
  if (typeof txHex !== 'string' || txHex === '' || !isHex(txHex)) throw noTransfer('carries no transaction')
  return { collection, number, txid: txidOfWhole(txHex) }
}

function txidOfWhole(hex: string): string {
  const refused = noTransfer('carries a transaction that does not read')
  try {
    const tx = Transaction.fromHex(hex)
    // The library accepts some hex that ends too soon, and reads a transaction without inputs or outputs from it.
    if (tx.inputs.length > 0 && tx.outputs.length > 0) return tx.id('hex')
  } catch {}
  throw refused
}

/**
 * Whether a request for the account's own wallet list asks Twetch to read the chain again first. Throws if the request
 * is for anything else, or if its time is off by more than ten minutes.
 */
export function readsAgain(message: string, user: number): boolean {
  const refuse = (why: string) =>
    new Failure(
      'refused',
      `Quenrix signs a Twetch read only of the account's own wallet list, and this one ${why}. Nothing was signed.`,
    )
  const lines = message.split('\n')
  const [method = '', path = '', signer = '', time = '', body = ''] = lines
  if (lines.length !== 5) throw refuse('is not five lines (method, path, user, time, and an empty body)')
  const own = `/v1/wallet/${user}/onchain`
  if (method !== 'GET' || (path !== own && path !== `${own}?sync=1`)) throw refuse(`is GET ${path}, not GET ${own}`)
  if (signer !== String(user)) throw refuse(`is for Twetch user ${signer}, not ${user}`)
  if (!isFresh(time)) throw refuse(NOT_NOW)
  if (body !== '') throw refuse('has a body, and a read has none')
  return path !== own
}
