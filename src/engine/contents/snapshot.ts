// Writes the chain state into the wallet file, in short rows, so that the next unlock shows it at once.
import { now } from '#common/clock.ts'
import { keptPageRows } from '../history/kept-page.ts'
import {
  OUR_PAYS_MS,
  SNAPSHOT_VERSION,
  SPENT_BY_US_MS,
  SPENT_LATELY_MS,
  TOKEN_META_SAVED_MAX,
  WAITING_SAVED_MAX,
} from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { isFollowed } from '../payments/following/followed.ts'
import { unsureRows } from '../payments/sending/journal.ts'

/** Call this after every change of the chain state; the facade saves the file. */
export function snapshot(wallet: MasterWallet): void {
  // The clock is read once, so that the rows of one snapshot are all measured against the same
  // moment and two entries of equal age can't be treated differently.
  const time = now()
  // The limit itself is already too old: with a limit of 1,000, an entry that is 999 ms old stays
  // and one of 1,000 ms is dropped. An entry dated later than `time` gives a negative age and
  // stays.
  const younger = (at: number, limit: number) => time - at < limit
  // The lists in the map are joined into one. The map's keys are not saved, so whoever reads the
  // snapshot has to group the locks from what they hold themselves.
  const held = [...wallet.held.values()].flat()

  // The whole object is replaced, so a field that `filled` leaves out is really gone and no old
  // value lingers. Rows are read by position, which makes the order inside each array part of the
  // file format. `utxos`, `ordinals` and the other plain fields go in without a copy, while maps
  // and sets are spread into new arrays. A map keeps the order of insertion, so `slice(-MAX)`
  // drops the entries that were added first. The age filters only thin out the snapshot; the
  // wallet's own maps keep their old entries.
  wallet.contents.snapshot = {
    version: SNAPSHOT_VERSION,
    savedAt: wallet.lastRefresh,
    utxos: wallet.utxos,
    ordinals: wallet.ordinals,
    tokens: wallet.tokens,
    unknown: wallet.unknown,
    sigils: wallet.sigils,
    collections: wallet.collections,
    protectedOutpoints: [...wallet.protectedSet],
    coinScans: rows(wallet.coinScans, (address, { confirmed, unconfirmed, at, assetsAt, pending }) =>
      pending
        ? [address, confirmed, unconfirmed, at, assetsAt, pending]
        : [address, confirmed, unconfirmed, at, assetsAt],
    ),
    assetScans: [...wallet.assetAt],
    fullWalkAt: wallet.lastFullWalk,
    spentByUs: [...wallet.spentByUs].filter(([, at]) => younger(at, SPENT_BY_US_MS)),
    spentLately: [...wallet.spentLately].flatMap(([address, notes]) =>
      notes.filter(({ at }) => younger(at, SPENT_LATELY_MS)).map(({ sats, at }) => [address, sats, at] as const),
    ),
    ownCoins: rows(wallet.ownCoins, (outpoint, { id, amt, at }) =>
      younger(at, OUR_PAYS_MS) ? [outpoint, id, amt, at] : null,
    ),
    listed: rows(wallet.listed, (address, { total, at, more }) =>
      more ? [address, total, at, 1] : [address, total, at],
    ),
    ...filled('oddTouch', [...wallet.oddTouch]),
    ...filled('headDue', [...wallet.headDue]),
    ...filled(
      'coinsAsOf',
      rows(wallet.coinsAsOf, (address, { height, whole }) => [address, height, whole]),
    ),
    ...filled(
      'tokenMoves',
      rows(wallet.tokenMoves, (key, { id, amt, owner, dir, at, txid, seen = 0, invalid }) =>
        younger(at, OUR_PAYS_MS) ? [key, id, amt, owner, dir, at, txid, seen, invalid ? 1 : 0] : null,
      ),
    ),
    ...filled('tokenMeta', rows(wallet.tokenMeta, (id, { sym, dec }) => [id, sym, dec]).slice(-TOKEN_META_SAVED_MAX)),
    ...filled('countAskedAt', [...wallet.countAskedAt]),
    ...filled(
      'waiting',
      rows(wallet.waiting, (outpoint, { address, gone = 0 }) => [outpoint, address, gone]).slice(-WAITING_SAVED_MAX),
    ),
    ...filled('cut', [...wallet.cut]),
    ourPays: rows(wallet.ourPays, (txid, { at, inputs, addrs, taken, mined }) =>
      isFollowed({ at, taken, mined }) ? [txid, at, inputs, addrs, taken, mined] : null,
    ),
    ...filled('unsure', unsureRows(wallet)),
    ...filled(
      'unsent',
      wallet.unsent.filter(({ at }) => younger(at, OUR_PAYS_MS)),
    ),
    ...keptPageRows(wallet),
    ...filled('salesSeen', [...wallet.salesSeen]),
    ...filled('foundSales', [...wallet.foundSales.values()]),
    ...filled(
      'held',
      held.map((lock) => ({ ...lock })),
    ),
  }
}

/** One row for each entry. Entries for which `row` returns null are left out. */
const rows = <Key, Value, const Row>(
  map: ReadonlyMap<Key, Value>,
  row: (key: Key, value: Value) => Row | null,
): Row[] => [...map].map(([key, value]) => row(key, value)).filter((made) => made !== null)

/** An object with this field, or an empty object if the list is empty. */
const filled = <Name extends string, Row>(name: Name, list: Row[]): { [Key in Name]?: Row[] } =>
  list.length > 0 ? ({ [name]: list } as { [Key in Name]: Row[] }) : {}
