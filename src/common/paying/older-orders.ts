// Reads the notes of payments that older versions of the app wrote. A phone that was switched off for a long time may
// still have some.
import { unixHere } from '../clock.ts'
import { listIn, parseJson, pick } from '../json.ts'
import { allStored, writeStored } from '../storage/storage.ts'

interface OlderNotes {
  /** The beginning of the keys under which these notes are stored. */
  key: string
  /** Returns the orders in a note. `rest` is the part of its key after `key`. */
  read(note: unknown, rest: string): object[]
}

/** Converts an old note with its time in seconds to an order. The list says who wants something, and then what. */
const order = (note: unknown, [who, ...what]: readonly unknown[], said: unknown = note) => ({
  id: JSON.stringify([who, what]),
  at: Number(pick(note, 'at')) * 1000,
  said,
})

/** Returns the rows of a note without checking them. `takeOlder` passes them on to be checked. */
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

/**
 * Passes an app's old notes to `keep` as orders, and deletes each note that `keep` could store. `keep` returns whether
 * it could.
 */
export function takeOlder(name: string, keep: (orders: object[]) => boolean): void {
  const older = OLDER[name]
  if (!older) return
  const { key, read } = older
  for (const [one, note] of Object.entries(allStored((one) => one.startsWith(key)))) {
    const orders = read(parseJson(note), one.slice(key.length))
    // A full device has no room for both the old note and the new one, so delete the old one first and try again.
    const areKept = keep(orders) || (writeStored(one, null) && keep(orders))
    writeStored(one, areKept ? null : note)
  }
}
