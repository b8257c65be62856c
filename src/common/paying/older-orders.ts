// Reads orders as older versions noted them. A phone that was off for a long time may still hold some, or pass them on
// to the next phone.
import { unixHere } from '../clock.ts'
import { listIn, parseJson, pick } from '../json.ts'
import { allStored, writeStored } from '../storage/storage.ts'

interface OlderNotes {
  /** What the names of these notes begin with. */
  key: string
  /** The orders in a note; `rest` is the remainder of its name. */
  read(note: unknown, rest: string): object[]
}

/** Makes an order of an old note. These notes have their time in seconds, and keep who wants what in a single list. */
const order = (note: unknown, [who, ...what]: readonly unknown[], said: unknown = note) => ({
  id: JSON.stringify([who, what]),
  at: Number(pick(note, 'at')) * 1000,
  said,
})

/** The contents are checked later, once they are orders. */
const rowsIn = (notes: unknown) => listIn(notes).map((row) => Object(row))

const wishIn = (note: unknown): readonly unknown[] => listIn(parseJson(String(pick(note, 'id'))))

const OLDER: Readonly<Record<string, OlderNotes | undefined>> = {
  tips: { key: 'quenrix.tips.open.v1', read: (notes) => listIn(notes).map((note) => order(note, wishIn(note))) },
  bets: {
    key: 'quenrix.moskel.bet.',
    read: (kept, rest) => {
      // The oldest notes have no time.
      const note = Array.isArray(kept) ? { at: unixHere(), outputs: kept } : kept
      const [better, question, side, sats] = rest.split('.')
      return [order(note, [better, question, side, Number(sats)], pick(note, 'outputs'))]
    },
  },
  ads: { key: 'quenrix.ads.booking.v1', read: (note) => [order(note, wishIn(note))] },
  paint: { key: 'quenrix.paint.open.v1', read: (note) => [order(note, [pick(note, 'address')])] },
  names: {
    key: 'quenrix.names.renewals.v1',
    read: (notes) => rowsIn(notes).map(({ name, at, card, txid }) => ({ id: name, at, said: { card }, txid })),
  },
  trades: {
    key: 'quenrix.paid.offers.v1',
    read: (notes) => rowsIn(notes).map(({ token, wanted, at }) => ({ id: token, at, said: wanted })),
  },
  boards: {
    key: 'quenrix.boards.paid.v1',
    read: (notes) =>
      Object.entries(Object(notes)).map(([slug, paid]) => ({
        id: slug,
        at: 1,
        said: { address: '', name: '', description: '', ...Object(pick(paid, 'wish')), rawTx: pick(paid, 'rawTx') },
        txid: pick(paid, 'txid') ?? paid,
      })),
  },
  mints: {
    key: 'quenrix.mint.pending',
    read: (notes) =>
      rowsIn(notes).map(({ req, pay, ts }) => {
        const { id, a, seed = '' } = Object(req)
        return { id: JSON.stringify([a, [id, seed]]), at: ts, said: { id, a, seed }, txid: pay }
      }),
  },
  answers: {
    key: 'quenrix.oramel.untold.v1',
    read: (notes) => rowsIn(notes).map((note) => ({ id: note.payer, at: note.at, said: note, txid: note.txid })),
  },
  city: {
    key: 'vivevizu.paid',
    read: (notes) => rowsIn(notes).map((note) => ({ id: note.parcel, at: note.at, said: note, txid: note.txid })),
  },
}

/** Hands an app's old orders to `keep`, which returns whether it has stored them. If it has not, the old note stays. */
export function takeOlder(name: string, keep: (orders: object[]) => boolean): void {
  const older = OLDER[name]
  if (!older) return
  const { key, read } = older
  for (const [one, note] of Object.entries(allStored((one) => one.startsWith(key)))) {
    const orders = read(parseJson(note), one.slice(key.length))
    // A full device has no room for both the old note and the new one.
    const areKept = keep(orders) || (writeStored(one, null) && keep(orders))
    writeStored(one, areKept ? null : note)
  }
}
