// Notes land that was paid for, and deed cards that were inscribed, until the reader lists them. Otherwise, pressing
// again in the meantime would pay a second time.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { count, listOf, MISFIT, maybe, type Read, record, text } from '#common/shape.ts'
import { noRoomFor, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { wentOut } from '../tx/raw-transaction.ts'
import type { LandPayer } from './payer.ts'

const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS
/**
 * How long signing may take. If a payment is not signed by then, the app was closed, and the payment never went out.
 */
const SIGNING_MS = 600_000

/** `signed` is the txid of a payment whose outcome nobody knows yet. */
const RowShape = record({ who: text, parcels: listOf(text), txid: text, until: count, signed: maybe(text) })
type Row = Read<typeof RowShape>
const isRow = (value: unknown): value is Row => RowShape(value) !== MISFIT

/** One identity's parcels or deed cards that were paid for, but are not listed yet. */
export interface OnItsWay {
  /** Parcels with the txid of their payment; an empty text if nobody knows whether it went out. */
  all(): ReadonlyMap<string, string>
  /**
   * Notes a payment before it leaves, in case the app is closed in the middle. Throws if a payment for one of the
   * parcels is noted already, or if the device has no room for the note. `payments` is how many transactions pay for
   * the parcels: `signed` is only called if there is just one.
   */
  leaving(parcels: readonly string[], payments?: number): void
  /** Notes the txid of the payment that is going out, so that the chain can tell what became of it. */
  signed(parcels: readonly string[], txid: string): void
  /**
   * Asks the chain about payments whose outcome is unknown, and about those for the parcels in `wanted`. Forgets those
   * that never went out, or that the network has lost. Keeps those that the wallet still follows (`isFollowed`).
   */
  settle(wanted: readonly string[], isFollowed: LandPayer['isFollowed']): Promise<void>
  sent(parcels: readonly string[], txid: string): void
  /** Call this when the parcels are listed, whoever has them, or when their payment certainly never went out. */
  over(parcels: readonly string[]): void
}

function waysIn(key: string, keptMs: { readonly unsure: number; readonly sent: number }) {
  const rows = storedList(key, isRow, writeNote)
  return (who: string): OnItsWay => {
    const over = (parcels: readonly string[]) => {
      const gone = new Set(parcels)
      const touched = rows.all().filter((row) => row.who === who && row.parcels.some((id) => gone.has(id)))
      if (touched.length === 0) return
      rows.drop((row) => touched.includes(row) || row.until < now())
      const left = touched.map((row) => ({ ...row, parcels: row.parcels.filter((id) => !gone.has(id)) }))
      rows.add(...left.filter((row) => row.parcels.length > 0))
    }
    const keep = (parcels: readonly string[], txid: string, ms: number, signed?: string): boolean => {
      over(parcels)
      return rows.add({ who, parcels: [...parcels], txid, until: now() + ms, ...(signed && { signed }) })
    }
    const all = () =>
      new Map(
        rows
          .all()
          .filter((row) => row.who === who && row.until >= now())
          .flatMap(({ parcels, txid }) => parcels.map((id) => [id, txid] as const)),
      )
    return {
      all,
      leaving: (parcels, payments = 1) => {
        const before = all()
        const taken = parcels.find((id) => before.has(id))
        if (taken !== undefined)
          throw new Failure('refused', `Plot ${taken} has just been paid for, so nothing was paid now. Try again.`)
        if (keep(parcels, '', payments === 1 ? SIGNING_MS : keptMs.unsure)) return
        over(parcels)
        throw noRoomFor('your payment')
      },
      signed: (parcels, txid) => {
        if (!keep(parcels, '', keptMs.unsure, txid)) throw noRoomFor('your payment')
      },
      settle: async (wanted, isFollowed) => {
        const asked = new Set(wanted)
        const isOpen = ({ signed, txid, parcels }: Row) => signed || (txid && parcels.some((id) => asked.has(id)))
        const open = rows.all().filter((row) => row.who === who && isOpen(row))
        await Promise.all(
          open.map(async ({ parcels, txid, signed = txid, until }) => {
            const isOut = await wentOut(signed, until - (txid ? keptMs.sent : keptMs.unsure))
            if (isOut === false && !isFollowed(signed)) over(parcels)
            else if (isOut && !txid) keep(parcels, signed, keptMs.sent)
          }),
        )
      },
      sent: (parcels, txid) => void keep(parcels, txid, keptMs.sent),
      over,
    }
  }
}

export const landOnItsWay = waysIn('quenrix.land.paid.v1', { unsure: DAY_MS, sent: 30 * DAY_MS })
/** Cards are noted for an hour only. If one gets lost, it can be drawn again the same day. */
export const cardsOnTheirWay = waysIn('quenrix.land.cards.v1', { unsure: HOUR_MS, sent: HOUR_MS })
