// Finds out which outputs can be moved with nothing but their owner's key, as far as the wallet knows without asking
// the chain.
import { isOutpoint, normaliseOutpoint } from '#chain/tx/outpoint.ts'
import { isHex } from '#common/bytes.ts'
import type { MoveRequest } from '#common/types/payments.ts'
import type { Coin, Piece, SigilAsset, UnknownOutput } from '#common/types/wallet.ts'

/** The form in which the wallet's lists name an output. */
export const keyOf = (outpoint: string): string => normaliseOutpoint(outpoint).toLowerCase()

interface Lists {
  readonly utxos: readonly Coin[]
  readonly ordinals: readonly Piece[]
  readonly sigils: readonly SigilAsset[]
  readonly unknown: readonly UnknownOutput[]
}

/** What the wallet holds, by outpoint. */
export interface Holdings {
  readonly pieces: ReadonlyMap<string, Piece>
  readonly sigils: ReadonlySet<string>
  readonly tokens: ReadonlySet<string>
  /** Outputs that only their own protocol can transfer, and what they are. */
  readonly foreign: ReadonlyMap<string, 'RUN jig' | 'STAS token'>
}

const FOREIGN = [
  [/\brun\b/i, 'RUN jig'],
  [/stas/i, 'STAS token'],
] as const

export function holdingsOf({ utxos, ordinals, sigils, unknown }: Lists): Holdings {
  return {
    pieces: new Map(ordinals.map((piece) => [piece.outpoint, piece])),
    sigils: new Set(sigils.map(({ outpoint }) => keyOf(outpoint))),
    tokens: new Set(utxos.flatMap(({ holds, txid, vout }) => (holds === 'token' ? [`${txid}_${vout}`] : []))),
    foreign: new Map(
      unknown.flatMap(({ outpoint, guess }) => {
        const kind = FOREIGN.find(([sign]) => sign.test(guess ?? ''))?.[1]
        return kind ? [[outpoint, kind] as const] : []
      }),
    ),
  }
}

/** What a message calls the output: the name of its piece, or else the start of its outpoint. */
export const nameIn = ({ pieces }: Holdings, outpoint: string): string =>
  pieces.get(outpoint)?.name || `${outpoint.slice(0, 12)}…`

const ARTICLE = { 'RUN jig': 'a RUN jig', 'STAS token': 'a STAS token' }

/** Why the output may not be moved; null if it may. */
function obstacle({ sigils, tokens, foreign }: Holdings, outpoint: string, lockingScript: string): string | null {
  if (sigils.has(outpoint)) return 'a Sigil, sent on its own'
  if (tokens.has(outpoint)) return 'a token, which needs its own transfer'
  const kind = foreign.get(outpoint)
  if (kind) return `${ARTICLE[kind]}, which needs its own transfer`
  return lockingScript !== '' && isHex(lockingScript) ? null : 'no place to send it'
}

/** Returns the requests that may work, with each output only once, and a line of text for each of the others. */
export function screened(
  requests: readonly MoveRequest[],
  holdings: Holdings,
): { accepted: MoveRequest[]; leftBehind: string[] } {
  const seen = new Set<string>()
  const accepted: MoveRequest[] = []
  const leftBehind: string[] = []
  for (const request of requests) {
    const outpoint = keyOf(request.outpoint)
    if (!isOutpoint(outpoint)) {
      leftBehind.push(`${request.outpoint}: not an outpoint`)
      continue
    }
    if (seen.has(outpoint)) continue
    seen.add(outpoint)
    const why = obstacle(holdings, outpoint, request.lockingScript)
    if (why) leftBehind.push(`${nameIn(holdings, outpoint)}: ${why}`)
    else accepted.push({ ...request, outpoint, lockingScript: request.lockingScript.toLowerCase() })
  }
  return { accepted, leftBehind }
}
