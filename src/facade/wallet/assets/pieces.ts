// Pieces: made, moved, bought, melted. Each export is a member of the wallet group.
import { fromBase64 } from '#common/bytes.ts'
import type { InscribeRequest, OnLocking } from '#common/types/facade-assets.ts'
import type { MoveProgress } from '#common/types/payments.ts'
import { tellBulk } from '../../progress.ts'
import { readInBackground } from '../../reading/background-read.ts'
import { saveQuietly, saveSoon } from '../../saving.ts'
import { requireWallet } from '../../session.ts'
import { runWithState, saveAfterFailure } from '../with-state.ts'

const bulk = {
  onProgress: (progress: MoveProgress) => {
    tellBulk(progress)
    // Save after each transaction, because the app may be closed before the next one.
    if (progress.txid) void saveQuietly('a part of many pieces')
  },
}

/** Moves a wallet's pieces to its identity address, and reads the wallet again. */
export async function gather(sourceId: string) {
  const engine = requireWallet()
  const gathered = await runWithState('gathering pieces', () => engine.gather(sourceId))
  const label = engine.sources.find(({ id }) => id === sourceId)?.label ?? ''
  readInBackground(engine, [sourceId], label, { kind: 'refresh' })
  return gathered
}

export const gatherable = async (sourceId: string): Promise<number> => requireWallet().gatherable(sourceId)

export async function inscribe({ bytesBase64, contentType, map, sealed, forget, onSigned }: InscribeRequest) {
  const flags = { sealed: sealed === true, forget: forget === true }
  const file = { bytes: fromBase64(bytesBase64), contentType, map, ...flags, onSigned }
  const inscribed = await requireWallet()
    .inscribe(file)
    .catch((error) => saveAfterFailure('inscription', error))
  saveSoon('inscription')
  return inscribed
}

export const boughtPieces = (outpoints: string[]) => requireWallet().boughtPieces(outpoints)

export const burn = (outpoints: string[], { evenBought = false }: { evenBought?: boolean } = {}) =>
  runWithState('burning pieces', (engine) => engine.burnOutpoints(outpoints, evenBought))

export const sendAsset = (outpoint: string, to: string) =>
  runWithState('sending a piece', (engine) => engine.sendAsset(outpoint, to))

export const sendAssets = (outpoints: string[], to: string) =>
  runWithState('sending pieces', (engine) => engine.sendAssets(outpoints, to, bulk))

/** Puts land deeds under a lock that the owner shares with the house and a referee. */
export const partyLock = (
  deeds: { parcel: string; outpoint: string }[],
  keys: { house: string; referee: string },
  onLocking?: OnLocking,
) => runWithState('locking deeds', (engine) => engine.partyLock(deeds, keys, { ...bulk, onLocking }))

export const buyListings = (items: { outpoint: string; price?: number | null }[]) =>
  runWithState('buying pieces', (engine) => engine.buyListings(items, bulk))

/** Follows a piece back to its inscription. Leaves out the steps of the proof, because no screen shows them. */
export async function proveOrigin(outpoint: string) {
  const proof = await requireWallet().proveOrigin(outpoint)
  if (!proof.ok) return proof
  const { provenance: _, ...said } = proof
  return said
}
