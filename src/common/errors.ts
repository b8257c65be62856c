import { formatBsv } from './texts/money.ts'

/** What went wrong, as a code for the program. The message tells the user in one sentence. */
export type FailureCode =
  | 'locked'
  | 'declined'
  | 'wrong-password'
  | 'damaged'
  | 'short-of-coins'
  /** Coins that the wallet listed are spent or lost. */
  | 'coins-gone'
  /** A service, a peer or the wallet itself refused the request, and nothing was done. */
  | 'refused'
  /** No clear answer came: what was asked for may or may not have happened. Find out before you do it again. */
  | 'outcome-unknown'
  /**
   * The payment went out, but the payee does not know yet. The wallet goes on trying to tell them; paying again would
   * pay twice.
   */
  | 'payee-untold'
  /** Too late: somebody else was faster, for example, or the listing to change is over. */
  | 'taken'
  | 'not-found'
  | 'busy'
  /** This can't be done the way it was asked for: an amount makes no sense, for example, or the device has no room. */
  | 'invalid'

/** An error with a sentence for the user and a code for the program. */
export class Failure extends Error {
  override readonly name: string = 'Failure'
  readonly code: FailureCode
  /** The txid of a payment that may have gone out in spite of the failure. */
  readonly txid: string | undefined
  /** The identity key of somebody who was paid in spite of the failure. */
  readonly paid: string | undefined

  constructor(code: FailureCode, message: string, options?: ErrorOptions & { txid?: string; paid?: string }) {
    super(message, options)
    this.code = code
    this.txid = options?.txid
    this.paid = options?.paid
  }
}

/** Another payment took the same coins, but it is not in a block yet: a miner who has both may still choose ours. */
export class Contested extends Failure {
  /** The txid of the other payment. */
  readonly rival: string

  constructor({ code, message, cause }: Failure, rival: string) {
    super(code, message, { cause })
    this.rival = rival
  }
}

/**
 * What to tell the user if a payment failed because another one spends the same coins (`Contested`); null for any other
 * error.
 */
export function contestIn(error: unknown): string | null {
  let at = error
  while (at instanceof Failure && !(at instanceof Contested)) at = at.cause
  return at instanceof Contested
    ? 'Another payment used the same coin. The network picks one of them in about ten minutes. Look at your activity then, before you pay again.'
    : null
}

/** The txid of a payment that may have gone out, from the failure or from what caused it. */
export function unsureTxidOf(error: unknown): string | null {
  let at = error
  while (at instanceof Failure) {
    if (at.txid) return at.txid
    at = at.cause
  }
  return null
}

/** The failure's code, or null for an error that came from elsewhere. */
export function codeOf(error: unknown): FailureCode | null {
  return error instanceof Failure ? error.code : null
}

/**
 * If the wallet refused to pay because the same payment had already gone out, returns the txid of that payment;
 * otherwise null. After such a refusal, the same request pays a second time.
 */
export const txidOfBefore = (error: unknown): string | null =>
  codeOf(error) === 'refused' ? unsureTxidOf(error) : null

/**
 * Whether a failed payment certainly did not go out. Only a `Failure` can prove that: after any other error, the coins
 * may be on their way.
 */
export function isUnpaid(error: unknown): boolean {
  const code = codeOf(error)
  return code !== null && code !== 'outcome-unknown' && code !== 'payee-untold'
}

/**
 * Whether the note for trying a payment again can be deleted after this failure: nothing went out now, and no earlier
 * try is left in doubt. A locked wallet proves nothing about earlier tries. A txid names an earlier try that may have
 * gone out, or that has certainly gone out if the code is "refused" (`txidOfBefore`).
 */
export const isCalledOff = (error: unknown): boolean =>
  isUnpaid(error) && codeOf(error) !== 'locked' && (codeOf(error) === 'refused' || unsureTxidOf(error) === null)

/** The message of anything that was thrown. */
export function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

/** Like `messageOf`, but without "Error invoking remote method '…':" in front. */
export const cleanErrorText = (error: unknown): string =>
  messageOf(error).replace(/^Error invoking remote method '[^']*': (Error: )?/, '')

// What browsers call a request that got no answer.
const NO_ANSWER = /Failed to fetch|Load failed|NetworkError when attempting to fetch resource\.?/g
// What browsers say if a part of the app did not load: there is no connection, or a newer version has taken its place.
const NO_FILE =
  /(Failed to fetch|error loading) dynamically imported module\b.*|Importing a module script failed\.?|'[^']*' is not a valid JavaScript MIME type\.?|Unable to preload CSS for .*/gi
// What browsers say of an answer that is not JSON, such as the error page of a gateway whose service is down.
const NO_JSON =
  /Unexpected token .*? is not valid JSON|Unexpected end of JSON input|JSON\.parse: .*? of the JSON data|The string did not match the expected pattern\.?|JSON Parse error: \w+( ([a-z]\w*|EOF|JSON|'.'|"\w*"))*/gs
// How the wallet reports that both broadcast services refused a payment, with one line for each answer.
const MINERS_SAID =
  /(The miner refused the transaction: )?Both broadcast routes refused the transaction[^\n]*(\n(ARC|WhatsOnChain): [^\n]*)*/g
// How the message boxes' client reports a message that could not be delivered, or a box that could not be read. A "·"
// separates the reports on several people.
const MAILBOX_SILENT =
  /(Failed to send message: (Network error|Received HTTP|Message sending failed)|Failed to retrieve messages from any host)[^·\n]*[^·\s]/g
const EXPLORER_FAILED = /WhatsOnChain (\d+) on \/[^\s:)]*(: [^()]*)?/g
const NO_SOURCE = /could not fetch source tx [^\n]*/g
const COINS_GONE = /These inputs are not on the chain and have been dropped: [^\n]*?…\. /g
const NO_COINS = /No spendable coins\. Every output is either dust or holds an ordinal\./g
const SHORT = /(\d+) satoshis available but need (\d+) /g

export const NO_NETWORK = 'The network could not be reached. Check the connection and try again.'
const NO_MAILBOX = 'The mailbox could not be reached. Check the connection and try again.'
export const NOT_LOADED =
  'This part of Quenrix did not load. Check the connection and try again, or close Quenrix and open it again.'

/** Turns a failure's message into a sentence for the user, without the parts that only a developer could read. */
export const plainErrorText = (text: string): string =>
  text.replace(NO_ANSWER, '') === ''
    ? NO_NETWORK
    : text
        .replace(NO_FILE, NOT_LOADED)
        .replace(NO_JSON, 'The network gave an answer that makes no sense. Try again later.')
        .replace(MINERS_SAID, 'The network refused the transaction.')
        .replace(MAILBOX_SILENT, NO_MAILBOX)
        .replace(NO_ANSWER, 'no answer')
        .replace(NO_SOURCE, 'The coins for this could not be read just now. Try again in a moment.')
        .replace(COINS_GONE, 'Some of the coins it used were spent before. ')
        .replace(NO_COINS, 'This wallet has no BSV to spend right now.')
        .replace(SHORT, (_, held, needed) => `${formatBsv(+held)} BSV available but need ${formatBsv(+needed)} BSV `)
        .replace(EXPLORER_FAILED, 'the block explorer answered $1')

/**
 * An error for something that can't be done the way it was asked for. The message is for the user or page that asked.
 */
export const invalid = (message: string): Failure => new Failure('invalid', message)

export const refused = (message: string): Failure => new Failure('refused', message)
