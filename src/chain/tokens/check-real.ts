// Asks the token index whether tokens for sale are real: anybody can inscribe a transfer of tokens that don't exist.
import { Failure, refused } from '#common/errors.ts'
import { jsonOf, pick } from '#common/json.ts'
import { mapLimited } from '#common/map-limited.ts'
import { normaliseOutpoint, splitOutpoint } from '../tx/outpoint.ts'
import { askTokenIndex } from './held-tokens.ts'
import type { TokenOutput } from './plan-send.ts'

const AT_ONCE = 4
const REFUSED = -1

/**
 * Throws unless the token index knows these tokens. It accepts or refuses all of a transaction's tokens together, so
 * this asks about only one output of each transaction.
 */
export async function checkReal(id: string, outputs: readonly TokenOutput[]): Promise<void> {
  const byTx = new Map(outputs.map((output) => [splitOutpoint(output.outpoint).txid, output]))
  await mapLimited([...byTx.values()], AT_ONCE, async ({ outpoint, amt }) => {
    const answer = await askTokenIndex(`/bsv20/outpoint/${normaliseOutpoint(outpoint)}`)
    // The index learns of new outputs a little late, and all outputs of a pool are new after each trade.
    if (answer.status === 404)
      throw new Failure(
        'busy',
        'The token index has not seen the tokens for sale there yet, so nothing was bought. Try again in a minute.',
      )
    if (!answer.ok)
      throw new Failure('busy', 'The token index could not be asked just now, so nothing was bought. Try again later.')
    const row: unknown = await jsonOf(answer)
    if (pick(row, 'id') !== id || String(pick(row, 'amt')) !== amt || Number(pick(row, 'status')) === REFUSED)
      throw refused('The token index does not know the tokens for sale there, so nothing was bought.')
  })
}
