// Orders as older versions noted them. A phone that was off for long may still hold some, or tell the next one of them.
import { listIn, parseJson, pick } from './json.ts'
import { allStored, writeStored } from './storage/storage.ts'

interface OlderNotes {
  /** What their names begin with. */
  key: string
  /** The orders in one; `rest` is what follows in its name. */
  read(note: unknown, rest: string): object[]
}

/** They gave their time in seconds, and who wants what in one list. */
const order = (note: unknown, [who, ...what]: readonly unknown[], said: unknown = note) => ({
  id: JSON.stringify([who, what]),
  at: Number(pick(note, 'at')) * 1000,
  said,
})

const wishIn = (note: unknown): readonly unknown[] => listIn(parseJson(String(pick(note, 'id'))))

const OLDER: Readonly<Record<string, OlderNotes | undefined>> = {
  tips: { key: 'quenrix.tips.open.v1', read: (notes) => listIn(notes).map((note) => order(note, wishIn(note))) },
  bets: {
    key: 'quenrix.moskel.bet.',
    read: (note, rest) => {
      const [better, question, side, sats] = rest.split('.')
      return [order(note, [better, question, side, Number(sats)], pick(note, 'outputs'))]
    },
  },
  ads: { key: 'quenrix.ads.booking.v1', read: (note) => [order(note, wishIn(note))] },
  paint: { key: 'quenrix.paint.open.v1', read: (note) => [order(note, [pick(note, 'address')])] },
  names: {
    key: 'quenrix.names.renewals.v1',
    read: (notes) =>
      listIn(notes).map((year) => {
        const { name, at, card, txid } = Object(year)
        return { id: name, at, said: { card }, txid }
      }),
  },
  trades: {
    key: 'quenrix.paid.offers.v1',
    read: (notes) =>
      listIn(notes).map((purchase) => {
        const { token, wanted, at } = Object(purchase)
        return { id: token, at, said: wanted }
      }),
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
      listIn(notes).map((note) => {
        const { id, a, seed = '' } = Object(pick(note, 'req'))
        return {
          id: JSON.stringify([a, [id, seed]]),
          at: pick(note, 'ts'),
          said: { id, a, seed },
          txid: pick(note, 'pay'),
        }
      }),
  },
  answers: {
    key: 'quenrix.oramel.untold.v1',
    read: (notes) =>
      listIn(notes).map((note) => {
        const { payer, at, txid } = Object(note)
        return { id: payer, at, said: note, txid }
      }),
  },
  city: {
    key: 'vivevizu.paid',
    read: (notes) =>
      listIn(notes).map((note) => ({
        id: pick(note, 'parcel'),
        at: pick(note, 'at'),
        said: note,
        txid: pick(note, 'txid'),
      })),
  },
}

/** Gives those of an app to `keep`, which answers whether it has them: until then their note stands. */
export function takeOlder(name: string, keep: (orders: object[]) => boolean): void {
  const older = OLDER[name]
  if (!older) return
  const { key, read } = older
  for (const [one, note] of Object.entries(allStored((one) => one.startsWith(key))))
    if (keep(read(parseJson(note), one.slice(key.length)))) writeStored(one, null)
}
