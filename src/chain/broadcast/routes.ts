// Sends a payment by one route after the other, until one takes it. If none does, asks the explorer whether the payment
// arrived all the same.
import type { Transaction } from '@bsv/sdk'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { wasStopped } from '#common/files/upload.ts'
import { pick } from '#common/json.ts'
import { txidOf } from '../tx/read.ts'
import { BIG_TX_HEX, broadcastViaArc } from './arc.ts'
import { binarySizeText, broadcastErrorText, explorerErrorText, txSizeText } from './error-text.ts'
import { type Explorer, explorerInTime } from './patience.ts'
import { refusalKind } from './refusals.ts'
import { broadcastViaRelay } from './relay.ts'

interface Route {
  readonly send: () => Promise<string>
  /** If this route reports a double spend, no other route is tried. */
  readonly endsOnDoubleSpend?: boolean
  /**
   * What the error message says about this route when all routes have failed. Without it, the route is not mentioned.
   */
  readonly line?: (error: unknown) => string
}

const arcLine = (error: unknown) => `ARC: ${broadcastErrorText(error)}`
const explorerLine = (error: unknown) => `WhatsOnChain: ${explorerErrorText(error)}`

/** Whether the route may have sent the payment although it failed. */
function mayHaveSent(error: unknown): boolean {
  const code = codeOf(error)
  return code === null || code === 'outcome-unknown'
}

async function tryRoutes(routes: readonly Route[], hex: string, size: string, explorer: Explorer): Promise<string> {
  const lines: string[] = []
  let unsure = false
  let perhapsKnown = false
  for (const { send, endsOnDoubleSpend, line } of routes) {
    try {
      return await send()
    } catch (error) {
      const kind = refusalKind(broadcastErrorText(error))
      if (kind === 'known') return txidOf(hex)
      if (kind === 'double-spend' && endsOnDoubleSpend)
        // If an earlier route has already sent the payment, the double spend may be the payment itself.
        throw unsure ? new Failure('outcome-unknown', messageOf(error), { cause: error }) : error
      if (wasStopped(error)) throw new Failure('outcome-unknown', messageOf(error), { cause: error })
      unsure ||= mayHaveSent(error)
      if (hex.length > BIG_TX_HEX && pick(error, 'name') === 'TimeoutError') {
        // Another route would hardly be faster: most need the payment as text, which is twice as large. Go on only if
        // the explorer says that it does not have the payment.
        const known = await explorer.txKnown(txidOf(hex), 'now')
        if (known) return txidOf(hex)
        if (known === null) throw new Failure('outcome-unknown', messageOf(error), { cause: error })
      }
      perhapsKnown ||= kind === 'perhaps-known'
      if (line) lines.push(line(error))
    }
  }
  // A miner may have taken the payment, even if the service in front of the miner refused it.
  const known = await explorer.txKnown(txidOf(hex), 'now')
  if (known) return txidOf(hex)
  if (perhapsKnown) unsure ||= known === null
  const words = [`Both broadcast routes refused the transaction (${size}).`, ...lines].join('\n')
  throw new Failure(unsure ? 'outcome-unknown' : 'refused', words)
}

/** Sends a raw transaction: explorer first, then ARC. Returns the txid. */
export function broadcast(hex: string, explorer: Explorer): Promise<string> {
  const woc = explorerInTime(explorer, hex)
  return tryRoutes(
    [
      { send: () => woc.broadcast(hex), line: explorerLine },
      { send: () => broadcastViaArc(hex), line: arcLine },
    ],
    hex,
    binarySizeText(hex),
    woc,
  )
}

/**
 * Returns the transaction together with the outputs that it spends, so that a broadcaster need not look them up.
 * Returns the plain transaction if these outputs are unknown.
 */
export function extendedHex(transaction: Transaction): string {
  try {
    return transaction.toHexEF()
  } catch {
    return transaction.toHex()
  }
}

/** Sends one of the wallet's own payments: ARC first, then our relay, then the explorer. Returns the txid. */
export function broadcastFast(transaction: Transaction, explorer: Explorer): Promise<string> {
  const hex = transaction.toHex()
  const extended = extendedHex(transaction)
  const woc = explorerInTime(explorer, hex)
  return tryRoutes(
    [
      { send: () => broadcastViaArc(extended), endsOnDoubleSpend: true, line: arcLine },
      { send: () => broadcastViaRelay(extended), endsOnDoubleSpend: true },
      { send: () => woc.broadcast(hex), line: explorerLine },
    ],
    hex,
    txSizeText(hex),
    woc,
  )
}
