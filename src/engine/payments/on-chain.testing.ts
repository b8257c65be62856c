// A wallet with money on a chain of its own, for tests.
import { outpointOf } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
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

/** What the ledger itself holds for the wallet's addresses: satoshis by outpoint, sorted. */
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

/** A new address, in a wallet of its own. */
export const stranger = async (): Promise<string> => {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Stranger')
  return (await wallet.receiveAddress()).address
}

/** A wallet with two phrases, each with one coin. The user is on the first one. */
export async function twoInOne(network: Network): Promise<{ wallet: MasterWallet; asked: string; other: string }> {
  const wallet = await walletWith(network, 100_000)
  const asked = wallet.identitySource()?.id ?? ''
  const { source } = await wallet.createNativeWallet('Other')
  network.main.pay((await wallet.receiveAddress(source.id)).address, 100_000)
  network.main.mine()
  await wallet.refresh()
  wallet.setIdentitySource(asked)
  return { wallet, asked, other: source.id }
}

/**
 * Calls `ask`, whose payment has to wait for the change of another payment. Before that change arrives, the user
 * switches to the other phrase.
 */
export async function switchedMeanwhile<Result>(
  { wallet, asked, other }: Awaited<ReturnType<typeof twoInOne>>,
  ask: () => Promise<Result>,
  satoshis = 10_000,
): Promise<Result> {
  wallet.setIdentitySource(asked)
  const lockingScript = toHex(p2pkhScript(await stranger()))
  const { reference } = await wallet.prepareToScripts([{ lockingScript, satoshis }], { untilSent: true })
  const [answer] = await Promise.allSettled([
    ask(),
    (async () => {
      wallet.setIdentitySource(other)
      await wallet.commitPrepared(reference)
    })(),
  ])
  if (answer.status === 'rejected') throw answer.reason
  return answer.value
}

/** The satoshis of the coins that a phrase holds. */
export const heldBy = ({ utxos }: MasterWallet, sourceId: string): number[] =>
  utxos.filter((coin) => coin.sourceId === sourceId).map(({ satoshis }) => satoshis)
