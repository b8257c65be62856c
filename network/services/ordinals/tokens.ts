// BSV-21 tokens: which outputs hold how much, and which of them the index has been paid to confirm.
import type { ParsedToken } from '#chain/tokens/read-token.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { addressOfHash, lockOfHash, scriptHashOf } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import type { Output, Tx } from '../../ledger/records.ts'
import { carried } from './carried.ts'

interface HeldToken {
  id: string
  amt: bigint
}

const OUTPUT_PRICE = 1000

const held = new WeakMap<Tx, (HeldToken | null)[]>()

const tokenIn = (output: Output): (ParsedToken & { id: string }) | null => {
  const { token } = carried(output)
  return token?.id ? { ...token, id: token.id } : null
}

/** The tokens in a transaction's outputs. If they add up to more of a token than came in, none of that token counts. */
function judge(tx: Tx): (HeldToken | null)[] {
  const left = new Map<string, bigint>()
  const add = (id: string, amt: bigint) => left.set(id, (left.get(id) ?? 0n) + amt)
  for (const output of tx.spends) {
    const token = held.get(output.tx)?.[output.vout]
    if (token) add(token.id, token.amt)
  }
  const tokens = tx.outputs.map(tokenIn)
  for (const token of tokens) if (token) add(token.id, token.op === 'deploy+mint' ? 0n : -BigInt(token.amt))
  return tokens.map((token) =>
    token && token.op !== 'burn' && (left.get(token.id) ?? 0n) >= 0n ? { id: token.id, amt: BigInt(token.amt) } : null,
  )
}

/** What an output validly holds of a token, or null. */
export function tokenHeldIn(output: Output): HeldToken | null {
  const way = [output.tx]
  for (let tx = way.at(-1); tx; tx = way.at(-1)) {
    const parents = held.has(tx)
      ? []
      : tx.spends.filter((spent) => tokenIn(spent) && !held.has(spent.tx)).map((spent) => spent.tx)
    way.push(...parents)
    if (parents.length > 0) continue
    if (!held.has(tx)) held.set(tx, judge(tx))
    way.pop()
  }
  return held.get(output.tx)?.[output.vout] ?? null
}

/** The output that made a token, or null. */
export function deployOf(ledger: Ledger, id: string): Output | null {
  const [txid = '', vout] = id.split(/[_.]/)
  const output = ledger.tx(txid)?.outputs[Number(vout)]
  return output && carried(output).token?.op === 'deploy+mint' ? output : null
}

/** Every output that holds or held the token, oldest first. */
export function outputsOf(ledger: Ledger, id: string): Output[] {
  const deploy = deployOf(ledger, id)
  const found = new Set(deploy ? [deploy] : [])
  // The set grows during this loop.
  for (const { spentBy } of found)
    for (const output of spentBy?.tx.outputs ?? []) if (tokenHeldIn(output)?.id === id) found.add(output)
  return [...found].sort((a, b) => a.tx.serial - b.tx.serial || a.vout - b.vout)
}

const fundHash = (id: string) => toHex(hash160(utf8(`the index of ${id}`)))

/** Payments to this address pay the index for confirming the token's outputs. Nobody has its key. */
export const fundAddressOf = (id: string): string => addressOfHash(fundHash(id), 'main')

/** The token's outputs that are paid for, the oldest first. */
export function confirmedOutputs(ledger: Ledger, id: string): Set<Output> {
  const payments = ledger.index.withScript(scriptHashOf(lockOfHash(fundHash(id)))) ?? []
  const paid = [...payments].reduce((sum, { satoshis }) => sum + satoshis, 0)
  return new Set(outputsOf(ledger, id).slice(0, Math.floor(paid / OUTPUT_PRICE)))
}
