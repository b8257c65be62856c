// A wallet with money on a chain of its own, for the tests of payments.
import { outpointOf } from '#chain/payments/spendable.ts'
import { toHex } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { MasterWallet } from '../master-wallet.ts'

/** Opens a local network and points the app at it; `close` puts the hosts back. */
export async function openChain(): Promise<Network> {
  const before = { ...hosts }
  const network = await openNetwork()
  setHosts(network.hosts)
  const { close } = network
  return {
    ...network,
    close: async () => {
      setHosts(before)
      await close()
    },
  }
}

/** A new wallet that holds a confirmed coin of each amount at its receive address. */
export async function walletWith(network: Network, ...amounts: number[]): Promise<MasterWallet> {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Quenrix')
  await fund(network, wallet, ...amounts)
  return wallet
}

/** The same wallet on another device. */
export const twinOf = (wallet: MasterWallet): MasterWallet => new MasterWallet(structuredClone(wallet.export()))

export async function fund(network: Network, wallet: MasterWallet, ...amounts: number[]): Promise<void> {
  const { address } = await wallet.receiveAddress()
  for (const satoshis of amounts) network.main.pay(address, satoshis)
  network.main.mine()
  await wallet.refresh()
}

/** What the ledger itself holds for the wallet's addresses: outpoint → satoshis, in order. */
export function onLedger(network: Network, wallet: MasterWallet): Record<string, number> {
  const locks = new Set(wallet.allAddresses().map((address) => toHex(network.main.lockOf(address))))
  const held = [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter((output) => !output.spentBy && locks.has(toHex(output.script)))
  return sorted(held.map(({ tx, vout, satoshis }) => [outpointOf({ txid: tx.txid, vout }), satoshis]))
}

export const inWallet = ({ utxos }: Pick<MasterWallet, 'utxos'>): Record<string, number> =>
  sorted(utxos.map((coin) => [outpointOf(coin), coin.satoshis]))

const sorted = (rows: [string, number][]): Record<string, number> =>
  Object.fromEntries(rows.sort(([a], [b]) => (a < b ? -1 : 1)))

/** The satoshis that transactions of the ledger pay to an address. */
export function paidTo(network: Network, address: string): number {
  const lock = toHex(network.main.lockOf(address))
  return [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => toHex(script) === lock)
    .reduce((sum, { satoshis }) => sum + satoshis, 0)
}

/** An address that nobody else is paid at. */
export const stranger = async (): Promise<string> => {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Stranger')
  return (await wallet.receiveAddress()).address
}
