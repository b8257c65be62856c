// Asks what the tokens in the history are called, and how many decimals they have.
import { insideOfScripts } from '#chain/scripts/records/read.ts'
import { BSV20_TYPE, isTokenId } from '#chain/tokens/read-token.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { breather, within } from '#common/clock.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { tokenNameOf } from '../views/tokens-shown.ts'

const MARK = toHex(utf8(BSV20_TYPE))

/** Asks for the token names that the transactions need. Returns false if the answers take longer than `ms`. */
export async function learnTokenNames(wallet: MasterWallet, txids: readonly string[], ms: number): Promise<boolean> {
  const unnamed = new Set<string>()
  const breathe = breather()
  for (const txid of txids) {
    await breathe()
    const raw = wallet.woc.readTx(txid) ?? ''
    if (!raw.includes(MARK)) continue
    for (const { token } of insideOfScripts(readTxHex(raw).outputs.map(({ script }) => script)).inscriptions)
      if (token && isTokenId(token.id) && !tokenNameOf(wallet, token.id)) unnamed.add(token.id)
  }
  if (unnamed.size === 0) return true
  const learnt = Promise.all([...unnamed].map((id) => wallet.learnToken(id))).then(() => true)
  return within(ms, learnt, false)
}
