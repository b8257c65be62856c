// Why a transaction was not taken, in the words of a BSV node, because the app reads them.

const WORDS = {
  malformed: '22: TX decode failed',
  empty: '16: bad-txns-vin-empty',
  'pays-nobody': '16: bad-txns-vout-empty',
  'spends-twice': '16: bad-txns-inputs-duplicate',
  known: '257: txn-already-in-mempool',
  mined: '257: txn-already-known',
  'missing-inputs': '25: Missing inputs',
  'double-spend': '258: txn-mempool-conflict',
  amounts: '16: bad-txns-in-belowout',
  dust: '64: dust',
  fee: '66: mempool min fee not met',
  'not-final': '64: non-final',
  script: '16: mandatory-script-verify-flag-failed',
} as const

export type Reason = keyof typeof WORDS

export class Refusal extends Error {
  override readonly name = 'Refusal'
  readonly reason: Reason
  /** The id of the refused transaction; null if it could not be read. */
  readonly txid: string | null

  constructor(reason: Reason, txid: string | null = null, detail = '') {
    super(detail ? `${WORDS[reason]} (${detail})` : WORDS[reason])
    this.reason = reason
    this.txid = txid
  }
}

export const isKnown = (refusal: Refusal): boolean => refusal.reason === 'known' || refusal.reason === 'mined'
