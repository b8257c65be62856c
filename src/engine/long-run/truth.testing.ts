// What the ledger itself says at the end of the long run.
import { outpointOf as coinAt } from '#chain/payments/spendable.ts'
import { toHex } from '#common/bytes.ts'
import type { Output } from '../../../network/ledger/records.ts'
import type { Network } from '../../../network/open.ts'
import { carried } from '../../../network/services/ordinals/carried.ts'
import { originOf } from '../../../network/services/ordinals/origins.ts'
import { outpointOf, unspentAt } from '../../../network/services/ordinals/rows.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { Person } from './people.testing.ts'

const outputsOf = ({ main }: Network): Output[] => [...main.transactions()].flatMap(({ outputs }) => outputs)

/** The pieces that lie at a wallet's addresses. */
export function piecesOnLedger(network: Network, wallet: MasterWallet): string[] {
  const sight = { ledger: network.main, until: Number.POSITIVE_INFINITY }
  const held = wallet.allAddresses().flatMap((address) => unspentAt(address, sight))
  return [...new Set(held.filter((output) => originOf(output) && !carried(output).token).map(outpointOf))].sort()
}

export const piecesInWallet = ({ ordinals }: Pick<MasterWallet, 'ordinals'>): string[] =>
  ordinals.map(({ outpoint }) => outpoint).sort()

/** Coins at addresses that were ever the person's, which their wallet does not list. */
export function hiddenCoins(network: Network, { wallet, addresses }: Person): string[] {
  const listed = new Set(wallet.utxos.map(coinAt))
  const locks = new Set([...addresses].map((address) => toHex(network.main.lockOf(address))))
  return outputsOf(network)
    .filter((output) => !output.spentBy && locks.has(toHex(output.script)))
    .map(outpointOf)
    .filter((outpoint) => !listed.has(outpoint))
}

/** Where the piece at an outpoint was first written. */
export function originAt({ main }: Network, outpoint: string): string | null {
  const [txid = '', vout] = outpoint.split('_')
  const output = main.tx(txid)?.outputs[Number(vout)]
  const origin = output && originOf(output)
  return origin ? outpointOf(origin) : null
}

/** The pieces whose satoshi lies among money now, by their origins. */
export function lostPieces(network: Network): string[] {
  const outputs = outputsOf(network)
  const made = outputs.filter((output) => originOf(output) === output).map(outpointOf)
  const alive = new Set(outputs.filter(({ spentBy }) => !spentBy).map((output) => originOf(output)))
  const left = new Set([...alive].flatMap((origin) => (origin ? outpointOf(origin) : [])))
  return made.filter((outpoint) => !left.has(outpoint))
}

/**
 * How often the ledger pays exactly this amount to an address. Payments come first in their transaction, change later; one
 * that begins with a piece melts it.
 */
export function timesPaid({ main }: Network, to: string, satoshis: number): number {
  const lock = toHex(main.lockOf(to))
  const payments = [...main.transactions()].filter(({ spends }) => spends[0]?.satoshis !== 1)
  return payments.filter(({ outputs: [first] }) => first?.satoshis === satoshis && toHex(first.script) === lock).length
}
