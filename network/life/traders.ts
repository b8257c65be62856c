// People who launch coins and trade them, so that nobody finds an empty market. There are coins at every stage, with a
// day of trades behind them.
import { readFile } from 'node:fs/promises'
import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { buyLaunchStepsFor } from '#chain/markets/buying-tokens.ts'
import { launchCoinFor } from '#chain/markets/launch/launch-coin.ts'
import { ladderStepScript, launchRecord } from '#chain/markets/launch/launch-scripts.ts'
import { listTokenFor } from '#chain/markets/token-listings.ts'
import { openPoolFor } from '#chain/pools/share-in-pool.ts'
import { poolSwapFor } from '#chain/pools/swap.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { identityAddressOf } from '#chain/tokens/held-tokens.ts'
import { payWithTokens } from '#chain/tokens/pay-tokens.ts'
import { now } from '#common/clock.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { walletWith } from '#engine/payments/on-chain.testing.ts'
import { inscribe, makeToken } from '../assets.ts'
import type { Network } from '../open.ts'
import { POT, SEAT_KEYS } from '../services/reader/coins/house-locks.ts'
import { launchOf } from '../services/reader/coins/launches.ts'

const ICONS = new URL('../../public/brand/', import.meta.url)
const HOUR_MS = 3_600_000
const COIN = 100_000_000

const pictureOf = async (name: string) => new Uint8Array(await readFile(new URL(`${name}-icon.png`, ICONS)))

/** Makes a coin, all of it at its maker's address; returns its id. */
async function newCoin(
  { main }: Network,
  maker: MasterWallet,
  sym: string,
  amt: number,
  icon: string,
): Promise<string> {
  const home = identityAddressOf(maker)
  const picture = inscribe(main, home, { contentType: 'image/png', body: await pictureOf(icon) })
  return makeToken(main, home, { sym, amt, icon: picture })
}

/** Makes a payment look `hoursAgo` hours old. */
function date({ main }: Network, txid: string, hoursAgo: number): void {
  const tx = main.tx(txid)
  if (tx) tx.takenAt = now() - hoursAgo * HOUR_MS
}

/** Buys the next open steps, and spreads the payments over the last day. */
export async function buySteps(network: Network, buyer: MasterWallet, token: string, count: number): Promise<void> {
  const open = launchOf(network.main, token)?.steps.filter(({ kind }) => kind === 'open') ?? []
  for (const [at, step] of open.slice(0, count).entries()) {
    const { txid } = await buyLaunchStepsFor(buyer, { id: token, steps: [step] })
    date(network, txid, ((count - at) * 22) / count)
  }
}

/** Launches a coin on a ladder, and sells part of it. */
async function launchLantern(network: Network, maker: MasterWallet, buyer: MasterWallet): Promise<void> {
  const { id: collectionId, name: collection } = NETWORK_COLLECTIONS.tokens
  const { token } = await launchCoinFor(maker, {
    sym: 'LANT',
    name: 'Lantern',
    about: 'It burns in every window of the harbour.',
    picture: { bytes: await pictureOf('sundrel'), type: 'image/png' },
    map: { app: 'quenrix', type: 'ord', name: 'LANT picture', collectionId, collection },
    supply: '100000000',
    steps: 20,
    firstSats: 50_091,
    lastSats: 500_910,
    pot: POT,
    arbiters: [...SEAT_KEYS],
  })
  await buySteps(network, buyer, token, 12)
}

/**
 * Launches a coin as it was done before there were pools: all of it is on its ladder, a million on each step. Returns
 * its id.
 */
export async function launchAsBefore(
  network: Network,
  maker: MasterWallet,
  { sym, name, prices }: { sym: string; name: string; prices: readonly number[] },
): Promise<string> {
  const token = await newCoin(network, maker, sym, 1_000_000 * prices.length, 'caps')
  const plan = prices.map((price) => ({ amt: '1000000', price }))
  const notice = launchRecord({ token, sym, name, pot: POT, arbiters: SEAT_KEYS, plan })
  const signed = await signRecord(signerOf(maker.identityRootKey()), notice)
  const { cancel } = lockAddressFor(maker)
  const steps = plan.map((step) => ({ lockingScript: ladderStepScript(token, step, cancel, POT), satoshis: 1 }))
  const record = { lockingScript: recordScript('morvik-assert', signed), satoshis: 0 }
  await payWithTokens(maker, [...steps, record], [{ outpoint: token }])
  return token
}

/**
 * Launches a coin whose whole ladder is sold, and which waits for somebody to open its pool. Some of the coin is for
 * sale, since opening the pool takes some.
 */
async function sellOutBread(network: Network, maker: MasterWallet, buyer: MasterWallet): Promise<void> {
  const prices = [40_000, 60_000, 90_000, 130_000, 180_000]
  const token = await launchAsBefore(network, maker, { sym: 'BREAD', name: 'Daily Bread', prices })
  await buySteps(network, buyer, token, prices.length)
  await listTokenFor(buyer, { id: token, amt: '1500000', priceSats: 260_000 })
}

/** Makes a coin that is traded with its pool. */
async function swapPine(network: Network, maker: MasterWallet, buyer: MasterWallet): Promise<void> {
  const token = await newCoin(network, maker, 'PINE', 10_000_000, 'brakewood')
  const place = { reader: hosts.fallbackReader, token }
  date(network, (await openPoolFor(maker, { ...place, bsvSats: 40_000_000, coins: '8000000' })).txid, 23)
  for (let at = 0; at < 24; at++) {
    const swap = await (at % 3 === 2
      ? poolSwapFor(buyer, { ...place, side: 'sell', coins: String(40_000 + 9_000 * (at % 5)) })
      : poolSwapFor(buyer, { ...place, side: 'buy', spendSats: 400_000 + 150_000 * (at % 4) }))
    date(network, swap.txid, 22 - at * 0.9)
  }
}

export async function bringTraders(network: Network): Promise<void> {
  setHosts(network.hosts)
  const maker = await walletWith(network, COIN, COIN)
  const buyer = await walletWith(network, COIN, COIN, COIN)
  for (const tell of [swapPine, sellOutBread, launchLantern]) await tell(network, maker, buyer)
  network.main.mine()
}
