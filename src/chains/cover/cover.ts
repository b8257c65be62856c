// If a paying call runs short of BSV, lets the user pay for the rest with another coin, and then makes the call again.
import { pause } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { type Shortfall, shortfallOf } from './shortfall.ts'

const COVER_RETRY_MS = 2_500
const RETRIES = 3

/** Asks the user to cover a shortfall; returns whether the BSV came. */
export type Ask = (ask: { need: number | null; what: string }) => Promise<boolean>

interface CoverNeed {
  /** The payment in words, for the dialog. */
  what: string
  /** The satoshis that a call pays, read from its first argument; 0 when it does not say. */
  sats?: (request: unknown) => number
}

const sats = (value: unknown): number => {
  const whole = Math.floor(Number(value))
  return whole > 0 && Number.isFinite(whole) ? whole : 0
}

const sumOf = (items: unknown): number =>
  Array.isArray(items)
    ? items.reduce<number>((sum, item) => sum + sats(pick(item, 'satoshis') ?? pick(item, 'price')), 0)
    : 0

/** The members of the facade's wallet group whose shortfall the user can cover. */
const COVER_NEEDS: Readonly<Record<string, CoverNeed>> = {
  send: {
    what: 'this payment',
    sats: (request) => sats(pick(request, 'satoshis')) + sumOf(pick(request, 'extraOutputs')),
  },
  payScripts: { what: 'this payment', sats: sumOf },
  sendToken: { what: 'the network fee' },
  buyToken: { what: 'this buy', sats: (request) => sats(pick(request, 'listing', 'price')) },
  buyLaunch: { what: 'this buy', sats: (request) => sumOf(pick(request, 'steps')) },
  poolSwap: {
    what: 'this swap',
    sats: (request) =>
      pick(request, 'side') === 'buy' ? sats(pick(request, 'spendSats') ?? pick(request, 'maxSats')) : 0,
  },
  inscribe: { what: 'this inscription' },
}

const needOf = ({ need, empty }: Shortfall, entry: CoverNeed, request: unknown): number | null =>
  need ?? ((empty && entry.sats?.(request)) || null)

/**
 * For a call that must not be covered, returns its request without the `noCover` field; for any other call, null. The
 * caller can forbid covering with that field. A payment that sends everything is never covered either: it would also
 * send off the BSV that was just bought.
 */
function uncovered(request: unknown): object | null {
  if (Array.isArray(request) || (pick(request, 'noCover') !== true && pick(request, 'sweep') !== true)) return null
  const { noCover: _, ...rest } = request as Record<string, unknown>
  return rest
}

type Call = (...args: unknown[]) => Promise<unknown>

/** Wraps a call. If the call runs short of BSV and the user covers the shortfall, makes the call again. */
function withCover(call: Call, entry: CoverNeed, ask: Ask): Call {
  return async (...args) => {
    const [request, ...others] = args
    const plain = uncovered(request)
    if (plain) return call(plain, ...others)
    try {
      return await call(...args)
    } catch (error) {
      const shortfall = shortfallOf(error)
      if (!shortfall) throw error
      const covered = await ask({ need: needOf(shortfall, entry, request), what: entry.what }).catch(() => false)
      if (!covered) throw error
    }
    let last: unknown
    // The BSV is on chain, but the wallet may need a moment to see it.
    for (let tries = 0; tries < RETRIES; tries++) {
      try {
        return await call(...args)
      } catch (error) {
        if (!shortfallOf(error)) throw error
        last = error
        await pause(COVER_RETRY_MS)
      }
    }
    throw last
  }
}

/** Wraps the members in `COVER_NEEDS` in place, so that the user can cover a shortfall. */
export function wrapWithCover(group: object, ask: Ask): void {
  for (const [name, entry] of Object.entries(COVER_NEEDS)) {
    const call: unknown = Reflect.get(group, name)
    if (typeof call === 'function') Reflect.set(group, name, withCover(call.bind(group), entry, ask))
  }
}
