// Builds the state of an opened wallet from its file.
import { now } from '#common/clock.ts'
import type { WalletSnapshot } from '#common/types/wallet-file.ts'
import { restorePage } from '../history/kept-page.ts'
import { restoreKept } from '../holdings/kept.ts'
import { restoreLists } from '../holdings/saved.ts'
import {
  MEMPOOL_HOLD_MS,
  OUR_PAYS_MS,
  OUR_PAYS_OPEN_MS,
  SNAPSHOT_VERSION,
  SPENT_BY_US_MS,
  SPENT_LATELY_MS,
} from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { isFollowed } from '../payments/following/followed.ts'
import { restoreUnsure } from '../payments/sending/journal.ts'
import { loadMaterial } from '../sources/keys.ts'
import { countOf, listOf, rowsOf, soundRows } from './saved-rows.ts'

/** Makes the keys, then restores the chain state from the last save. */
export function rehydrate(wallet: MasterWallet): void {
  // Sources that already have an origin or key material keep them; only what is absent is filled
  // in.
  for (const source of wallet.sources) {
    source.origin ??= source.role === 'native' ? 'quenrix' : 'other'
    if (!wallet.material.has(source.id)) loadMaterial(wallet, source)
  }
  // These steps come before the snapshot is looked at, so they also happen for a wallet that has
  // none, or one of another version.
  wallet.ensureIdentityKeys()
  wallet.keptOffThePocket()
  restoreKept(wallet)

  const saved = wallet.contents.snapshot
  if (!saved) return
  // A snapshot of another layout is not converted. It is dropped from the contents, and the wallet
  // opens with its keys but without a saved chain state.
  if (saved.version !== SNAPSHOT_VERSION) {
    delete wallet.contents.snapshot
    return
  }
  // Change it in place: a new object would count as news, and be saved again.
  Object.assign(saved, soundRows(saved))
  // From here on, the lists named in saved-rows.ts hold only sound rows. The rows that are plain
  // arrays are checked one by one, by `rowsOf`, as they are read.
  restoreLists(wallet, saved)
  restorePayments(wallet, saved)
  restoreReads(wallet, saved)
  restorePage(wallet, saved)
}

/** Returns a saved time, or now if it lies in the future, because the clock may have been ahead when it was saved. */
const past = (at: number): number => Math.min(at, now())

/**
 * Restores what the wallet remembers of its own payments, without the rows that have outlived
 * their limit. Times pass through `past`, so that a clock that was once ahead cannot keep a row
 * alive for too long.
 */
function restorePayments(wallet: MasterWallet, saved: WalletSnapshot): void {
  const time = now()
  // A row exactly as old as the limit is dropped. A time in the future gives a negative age and
  // counts as young.
  const younger = (at: number, limit: number) => time - at < limit

  for (const [outpoint, at] of rowsOf(saved.spentByUs, 'text', 'number'))
    if (younger(at, SPENT_BY_US_MS)) wallet.spentByUs.set(outpoint, past(at))

  // One address can have several rows, one for each amount spent, so they are gathered into a list
  // again.
  for (const [address, sats, at] of rowsOf(saved.spentLately, 'text', 'number', 'number'))
    if (younger(at, SPENT_LATELY_MS))
      wallet.spentLately.set(address, [...(wallet.spentLately.get(address) ?? []), { sats, at: past(at) }])

  for (const [txid, at, inputs, addrs, ...seen] of rowsOf(saved.ourPays, 'text', 'number', 'list', 'list')) {
    // The last two values may be absent from a row. Without `mined`, a payment seen after it was
    // made counts as mined at the time it was made: made at 100 and seen at 160 gives 100, but
    // seen at 80 gives 0. A saved 0 stays 0, because the default only replaces a value that is
    // absent.
    const [taken = 0, mined = taken > at ? at : 0] = seen.map((time) => past(countOf(time) ?? 0))
    if (isFollowed({ at, taken, mined }))
      wallet.ourPays.set(txid, {
        at: past(at),
        inputs: inputs.map(String),
        addrs: addrs.map(String),
        taken,
        mined,
        checks: 0,
      })
  }
  // `soundRows` has already removed the rows without a usable time, so the age can be taken
  // directly.
  restoreUnsure(
    wallet,
    listOf(saved.unsure)
      .filter(({ at }) => younger(at, OUR_PAYS_OPEN_MS))
      .map((row) => ({ ...row, at: past(row.at) })),
  )
  wallet.unsent = listOf(saved.unsent)
    .filter(({ at }) => younger(at, OUR_PAYS_MS))
    .map((row) => ({ ...row, at: past(row.at) }))
  // An old version of the app saved this file, without the wallet's payments. So the next two reads of the chain check
  // new coins one by one, at addresses where coins are missing.
  if (!Array.isArray(saved.ourPays) && saved.savedAt > 0) wallet.verifyShortNext = 2

  for (const [outpoint, id, amt, at] of rowsOf(saved.ownCoins, 'text', 'text', 'text', 'number'))
    if (younger(at, OUR_PAYS_MS)) wallet.ownCoins.set(outpoint, { id, amt, at: past(at) })

  // Only the first six values are sure to have the right kind. The three after them may be absent
  // or odd, so each is tested before use.
  for (const row of rowsOf(saved.tokenMoves, 'text', 'text', 'text', 'text', 'text', 'number')) {
    const [key, id, amt, owner, dir, at, txid, seenAt, invalid] = row
    // `rowsOf` only proves that `dir` is a text, so its two possible values are checked here.
    if ((dir !== 'in' && dir !== 'out') || !younger(at, OUR_PAYS_MS)) continue
    const seen = countOf(seenAt)
    wallet.tokenMoves.set(key, {
      id,
      amt,
      owner,
      dir,
      at: past(at),
      txid: typeof txid === 'string' ? txid : '',
      ...(seen && { seen: past(seen) }),
      ...(countOf(invalid) && { invalid: true as const }),
    })
  }

  // A `gone` of 0 means that the coin has not gone missing, and such a row has no age limit.
  // Otherwise it is kept only for MEMPOOL_HOLD_MS after it went.
  for (const [outpoint, address, gone] of rowsOf(saved.waiting, 'text', 'text', 'number'))
    if (gone === 0 || younger(gone, MEMPOOL_HOLD_MS))
      wallet.waiting.set(outpoint, gone ? { address, gone: past(gone) } : { address })
}

/**
 * Restores when and how far the chain was last read. The order matters in two places: `truncated`
 * is made from `listed`, and `assetAt` may need `lastRefresh`.
 */
function restoreReads(wallet: MasterWallet, saved: WalletSnapshot): void {
  // An absent or odd time becomes 0, which stands for no read so far.
  wallet.lastRefresh = past(countOf(saved.savedAt) ?? 0)
  wallet.lastFullWalk = past(countOf(saved.fullWalkAt) ?? 0)

  for (const row of rowsOf(saved.coinScans, 'text', 'number', 'number', 'number', 'number')) {
    const [address, confirmed, unconfirmed, at, assetsAt, unsettled] = row
    // The sixth value may be absent, but if present it must be a finite number. Null, which JSON
    // writes for NaN, makes the whole row unusable.
    if (unsettled !== undefined && !Number.isFinite(unsettled)) continue
    // A 0 becomes undefined, so the scan gets no `pending` field at all.
    const pending = countOf(unsettled)
    wallet.coinScans.set(address, {
      confirmed,
      unconfirmed,
      at: past(at),
      assetsAt: past(assetsAt),
      ...(pending && { pending }),
    })
  }
  for (const [address, total, at, more] of rowsOf(saved.listed, 'text', 'number', 'number'))
    wallet.listed.set(address, { total, at: past(at), ...(more === 1 && { more: true }) })
  // Not saved on its own: it holds the addresses whose row in `listed` is marked with `more`.
  wallet.truncated = new Set([...wallet.listed].flatMap(([address, { more }]) => (more ? [address] : [])))
  for (const [address, height, whole] of rowsOf(saved.coinsAsOf, 'text', 'number', 'number'))
    wallet.coinsAsOf.set(address, { height, whole })
  for (const [id, sym, dec] of rowsOf(saved.tokenMeta, 'text', 'text', 'number')) wallet.tokenMeta.set(id, { sym, dec })

  // These are block heights, not times, so they are not limited to the present.
  wallet.salesSeen = new Map(rowsOf(saved.salesSeen, 'text', 'number').map(([address, height]) => [address, height]))
  wallet.foundSales = new Map(listOf(saved.foundSales).map((sale) => [sale.lock, sale]))

  wallet.oddTouch = timesOf(saved.oddTouch)
  wallet.headDue = timesOf(saved.headDue)
  wallet.countAskedAt = timesOf(saved.countAskedAt)
  wallet.cut = new Set(saved.cut)
  // Without saved asset scans, each address counts as scanned at the last refresh. If there was no
  // refresh either, the map stays empty.
  wallet.assetAt = Array.isArray(saved.assetScans)
    ? timesOf(saved.assetScans)
    : new Map(wallet.lastRefresh > 0 ? wallet.allAddresses().map((address) => [address, wallet.lastRefresh]) : [])
}

/**
 * Reads rows of a key and a time. If a key occurs twice, the later row wins.
 */
const timesOf = (rows: unknown): Map<string, number> =>
  new Map(rowsOf(rows, 'text', 'number').map(([key, at]) => [key, past(at)]))
