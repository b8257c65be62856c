// The control page and the calls that it makes: faucet, blocks, trouble. Tests that run in this process use the ledgers
// directly.
import { readFile } from 'node:fs/promises'
import { toUnits } from '#chains/amounts.ts'
import { mneeToAtomic } from '#chains/catalogue/mnee-amounts.ts'
import { CHAIN_IDS, DECIMALS, isChainId } from '#chains/chain-ids.ts'
import { messageOf } from '#common/errors.ts'
import { inscribe, inscribeMany, makeSigil, makeToken } from './assets.ts'
import { hashOfAddress } from './ledger/address.ts'
import type { Ledger } from './ledger/ledger.ts'
import { SAMPLE_PIECES, STRANGE_PIECES } from './sample-pieces.ts'
import { type Call, type Faults, Refused, type Routes, recordIn } from './service.ts'
import { addTwetchUser } from './services/twetch/accounts.ts'
import type { World } from './world.ts'

const PAGE = new URL('./control.html', import.meta.url)

/** The kinds of assets that can be made for an address. */
const ASSETS: Record<string, (ledger: Ledger, address: string, asset: object) => string> = {
  inscription: inscribe,
  token: makeToken,
  sigil: makeSigil,
  pieces: (ledger, address) => inscribeMany(ledger, address, SAMPLE_PIECES)[0] ?? '',
  'strange-pieces': (ledger, address) => inscribeMany(ledger, address, STRANGE_PIECES)[0] ?? '',
}

interface Controls {
  world: World
  names: readonly string[]
  faults: ReadonlyMap<string, Faults>
  fault: (name: string, faults: Faults | null) => void
}

const summary = (ledger: Ledger) => ({ height: ledger.tip.height, waiting: ledger.waiting.map((tx) => tx.txid) })

/** Does what the call's record asks for. If that fails, the answer is a 400 with the error's message. */
const doing = (work: (order: Record<string, unknown>) => unknown) => async (call: Call) => {
  const order = await recordIn(call)
  try {
    return work(order) ?? {}
  } catch (error) {
    throw new Refused(400, { error: messageOf(error) })
  }
}

export function controlRoutes({ world, names, faults, fault }: Controls): Routes {
  const chain = (order: Record<string, unknown>) => (order.chain === 'test' ? world.test : world.main)
  return {
    'GET /': async () =>
      new Response(await readFile(PAGE), { headers: { 'content-type': 'text/html; charset=utf-8' } }),
    'GET /control/state': () => ({
      main: summary(world.main),
      test: summary(world.test),
      names,
      coins: [...CHAIN_IDS, 'mnee'],
      faults: Object.fromEntries(faults),
    }),
    /** `address` on either network, `satoshis`, and `mined` to put the payment into a block at once. */
    'POST /control/pay': doing(({ address, satoshis, mined }) => {
      const ledger = hashOfAddress(String(address), 'test') ? world.test : world.main
      const { txid } = ledger.pay(String(address), Number(satoshis))
      if (mined) ledger.mine()
      return { txid }
    }),
    /**
     * `amount` counts coins, not their smallest units; `coin` is "sol", "usdcEth", … or "mnee", which are dollars on
     * BSV.
     */
    'POST /control/pay-coin': doing(({ coin, address, amount }) => {
      if (coin === 'mnee') return world.mnee.issue(String(address), mneeToAtomic(Number(amount)))
      if (!isChainId(coin)) throw new RangeError('No coin is called that.')
      world.chains.coins[coin].pay(String(address), toUnits(String(amount), DECIMALS[coin]))
    }),
    /**
     * Makes an asset at `address` and mines it at once; the rest of the record is what `assets.ts` takes for its kind.
     */
    'POST /control/asset': doing(({ kind, address, ...asset }) => {
      const make = typeof kind === 'string' ? ASSETS[kind] : undefined
      if (!make) throw new RangeError('No asset is called that.')
      const outpoint = make(world.main, String(address), asset)
      world.main.mine()
      return { outpoint }
    }),
    /** Adds a user of Twetch: `publicKey` is the one at m/0/0 of a phrase, `nftAddress` the address at m/0/1. */
    'POST /control/twetch-user': doing(({ publicKey, nftAddress, name }) => {
      const user = { publicKey: String(publicKey), nftAddress: String(nftAddress) }
      return { id: addTwetchUser(world, name ? { ...user, name: String(name) } : user).id }
    }),
    /** `chain`: "main" or "test", here and below. */
    'POST /control/mine': doing((order) => {
      const { height, hash } = chain(order).mine()
      return { height, hash }
    }),
    'POST /control/reorganise': doing((order) => chain(order).reorganise(Number(order.depth ?? 1))),
    'POST /control/drop': doing((order) => chain(order).drop(String(order.txid))),
    /** `name` is the service's name in its address, `faults` is what goes wrong there; null ends that. */
    'POST /control/fault': doing((order) => fault(String(order.name), (order.faults ?? null) as Faults | null)),
  }
}
