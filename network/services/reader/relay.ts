/*
 * Looks up raw transactions on the main ledger and hands posted ones to it one after another. A
 * refused transaction becomes a result of its own, so those behind it are still tried.
 */
import { toHex } from '#common/bytes.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { Refusal } from '../../ledger/refusal.ts'
import { type Routes, recordIn, textsIn } from '../../service.ts'
import type { World } from '../../world.ts'

function passOn(ledger: Ledger, raw: string) {
  try {
    return { ok: true, txid: ledger.accept(raw).txid }
  } catch (error) {
    // Any other error is thrown on and ends the whole batch.
    if (error instanceof Refusal) return { ok: false, txid: error.txid ?? undefined, why: error.message }
    throw error
  }
}

/** Passes transactions on to the miners, in order, and returns those that the chain has. */
export const relayRoutes = ({ main }: World): Routes => ({
  'GET /api/rawtx/:txid': ({ part }) => {
    const tx = main.tx(part('txid'))
    return tx ? { hex: toHex(tx.raw) } : undefined
  },
  'POST /api/relay': async (call) => ({
    results: textsIn(await recordIn(call), 'raws').map((raw) => passOn(main, raw)),
  }),
})
