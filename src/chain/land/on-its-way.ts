// Land that was paid for and cards that were inscribed, until the reader lists them. It takes its time, and a second press in
// between must not pay a second time.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { count, listOf, MISFIT, maybe, type Read, record, text } from '#common/shape.ts'
import { noRoomFor, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { wentOut } from '../tx/raw-transaction.ts'

const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS
/** A payment that is not signed by then never will be: the app was closed before. */
const SIGNING_MS = 600_000

/** `signed`: the transaction of those that nobody may say of yet. */
const RowShape = record({ who: text, parcels: listOf(text), txid: text, until: count, signed: maybe(text) })
type Row = Read<typeof RowShape>
const isRow = (value: unknown): value is Row => RowShape(value) !== MISFIT

/** What one identity has on its way. */
export interface OnItsWay {
  /** Parcels with their transaction: an empty text where nobody knows whether it went out. */
  all(): ReadonlyMap<string, string>
  /**
   * Said before the payment leaves: the app may be closed in the middle. Fails when another payment for one of them has left
   * since they were chosen, or when the device has no room for it. Of several `payments` none is named when it is signed.
   */
  leaving(parcels: readonly string[], payments?: number): void
  /** Names the payment that is leaving: by it the chain can say what became of it. */
  signed(parcels: readonly string[], txid: string): void
  /** Asks the chain about those of which nobody knows, and lets go what never left. */
  settle(): Promise<void>
  sent(parcels: readonly string[], txid: string): void
  /** They are listed now, or their payment surely never left. */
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
      settle: async () => {
        const open = rows.all().filter((row) => row.who === who && row.signed)
        await Promise.all(
          open.map(async ({ parcels, signed = '', until }) => {
            const isOut = await wentOut(signed, until - keptMs.unsure)
            if (isOut) keep(parcels, signed, keptMs.sent)
            else if (isOut === false) over(parcels)
          }),
        )
      },
      sent: (parcels, txid) => void keep(parcels, txid, keptMs.sent),
      over,
    }
  }
}

export const landOnItsWay = waysIn('quenrix.land.paid.v1', { unsure: DAY_MS, sent: 30 * DAY_MS })
/** A card that got lost can be drawn again the same day. */
export const cardsOnTheirWay = waysIn('quenrix.land.cards.v1', { unsure: HOUR_MS, sent: HOUR_MS })
