// Remembers which Sigils were moved by actions signed in the last half hour. The wallet signs a transfer request to
// Twetch only for those.
import type { Transaction } from '@bsv/sdk'
import { parseSigilScript, type SigilScript } from '#chain/sigils/script.ts'
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import type { AppWalletState, SigilMove } from '../state.ts'
import { inAddresses, nextOwners } from './things.ts'

export const SIGIL_MOVE_WINDOW_MS = 1_800_000
const MOVES_KEPT = 500

/**
 * Old entries are dropped only when this runs, so one past the window can stay in the map until
 * the next call, even if that call notes no Sigil.
 */
export function noteSigilMoves(app: AppWalletState, tx: Transaction): void {
  const notes = app.sigilMovesSigned
  for (const [txid, { at }] of notes) if (now() - at > SIGIL_MOVE_WINDOW_MS) notes.delete(txid)

  const outputs = tx.outputs.map(({ lockingScript }) => ({ lockingScript: lockingScript.toHex() }))
  const sigils = tx.inputs.flatMap(({ sourceTransaction, sourceOutputIndex }): SigilMove[] => {
    const sigil = v1(sourceTransaction?.outputs[sourceOutputIndex]?.lockingScript.toHex() ?? '')
    // A Sigil whose owner key this wallet cannot find is left out, such as one that the app
    // unlocks itself.
    if (!sigil || app.wallet.sigilOwnerPublicKey(sigil.ownerHash160) === null) return []
    const number = pick(sigil.metadata, 'number')
    const name = pick(sigil.metadata, 'name') ?? pick(sigil.metadata, 'title')
    return [
      {
        ownerHash160: sigil.ownerHash160,
        lock: sigil.issuer,
        number: typeof number === 'number' && Number.isSafeInteger(number) && number >= 0 ? number : null,
        name: typeof name === 'string' ? name : null,
        to: inAddresses(nextOwners(app.wallet, sigil.issuer, outputs)) || null,
      },
    ]
  })
  // A payment without Sigils gets no entry, so it cannot push out one that counts.
  if (sigils.length === 0) return
  notes.set(tx.id('hex'), { at: now(), sigils })
  // A Map lists its keys in the order they were added, so the slice holds the oldest: with 502
  // entries, the first two go.
  for (const txid of [...notes.keys()].slice(0, Math.max(0, notes.size - MOVES_KEPT))) notes.delete(txid)
}

function v1(script: string): SigilScript | null {
  const sigil = parseSigilScript(script)
  return sigil?.version === 1 ? sigil : null
}
