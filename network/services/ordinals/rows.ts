import { hashOfAddress } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import type { Output } from '../../ledger/records.ts'
import { type Carried, carried } from './carried.ts'
import { originOf } from './origins.ts'
import { deployOf } from './tokens.ts'

/** What the index has seen: nothing that came after `until`. */
export interface Sight {
  ledger: Ledger
  until: number
  /** Whether the index is too old to read the newer sale lock. It then sees neither the owner nor the price. */
  knowsV1Only?: boolean
}

/** What an output carries, as far as the index can read it. */
export function readBy({ knowsV1Only }: Sight, output: Output): Carried {
  const read = carried(output)
  return read.isV2 && knowsV1Only ? { ...read, owner: null, price: null } : read
}

export const isSeen = ({ tx }: Output, { until }: Sight): boolean => tx.takenAt <= until

/** The txid of the transaction that spent an output; empty if there is none. */
export const spendOf = ({ spentBy }: Output, { until }: Sight): string =>
  spentBy && spentBy.tx.takenAt <= until ? spentBy.tx.txid : ''

export const outpointOf = ({ tx, vout }: Output): string => `${tx.txid}_${vout}`

/** Every unspent output at an address, newest first. */
export function unspentAt(address: string, sight: Sight): Output[] {
  const hash = hashOfAddress(address, 'main')
  const { index } = sight.ledger
  const found: Output[] = []
  for (const [script, form] of hash ? index.scriptsOf(hash) : []) {
    if (form !== 'pubkeyhash' && form !== 'wrapped') continue
    for (const output of index.withScript(script) ?? [])
      if (isSeen(output, sight) && !spendOf(output, sight) && readBy(sight, output).owner) found.push(output)
  }
  return found.sort((a, b) => b.tx.serial - a.tx.serial || b.vout - a.vout)
}

/** The facts of a token that the index repeats with each of its amounts. */
export function tokenFacts(ledger: Ledger, id: string) {
  const deploy = deployOf(ledger, id)
  const { sym = '', dec = 0, icon } = (deploy && carried(deploy).token) ?? {}
  // "_1" is an output of the transaction that made the token.
  const picture = icon?.startsWith('_') ? `${deploy?.tx.txid}${icon}` : icon
  return { id, sym, dec, ...(picture && { icon: picture }) }
}

/**
 * What a token's own inscription says. That includes neither its symbol and decimals, nor whether the index considers
 * it valid.
 */
function tokenData(output: Output) {
  const { token } = carried(output)
  return token?.id ? { id: token.id, p: 'bsv-20', op: token.op, amt: Number(token.amt) } : null
}

/** What the index says of an output's own script; null for plain money. */
function dataOf(output: Output, sight: Sight) {
  const { insc, map, sigil, price } = readBy(sight, output)
  const bsv20 = tokenData(output)
  const data = {
    ...(bsv20 && { bsv20 }),
    ...(insc && { insc }),
    ...(map && { map }),
    ...(sigil && { sigil: sigil.metadata }),
    ...(price !== null && { list: { price } }),
  }
  return Object.keys(data).length > 0 ? data : null
}

export function rowOf(output: Output, sight: Sight) {
  const origin = originOf(output)
  return {
    txid: output.tx.txid,
    vout: output.vout,
    outpoint: outpointOf(output),
    satoshis: output.satoshis,
    height: output.tx.block?.height ?? null,
    owner: readBy(sight, output).owner,
    spend: spendOf(output, sight),
    data: dataOf(output, sight),
    origin: origin && { outpoint: outpointOf(origin), data: dataOf(origin, sight) },
  }
}

export type Row = ReturnType<typeof rowOf>
