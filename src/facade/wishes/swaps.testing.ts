// BSV and other coins that the swap partner turns into each other.
import { fromUnits, toUnits } from '#chains/amounts.ts'
import type { ZortaAsset } from '#chains/swap/zorta.ts'
import { parseJson, pick } from '#common/json.ts'
import { type Kind, screenOf, type Town, type Wish } from './town.testing.ts'

const SOL_DECIMALS = 9
const BSV_DECIMALS = 8

interface Swapped {
  from: ZortaAsset
  to: ZortaAsset
  /** How much of `from` the user types. */
  amount: string
}

function swap({ network }: Town, { from, to, amount }: Swapped): Pick<Wish, 'look' | 'press' | 'came' | 'later'> {
  const orders = new Set<string>()
  const { look, shown } = screenOf(async () => {
    const [{ zortaSwapQuote }, { sourceId, sol }] = await Promise.all([
      import('#chains/swap/swap.ts'),
      window.quenrix.chains.accounts(),
    ])
    return { quote: await zortaSwapQuote(from, to, amount), address: sol ?? '', sourceId }
  })
  const stateOf = async (id: string) =>
    pick(parseJson(await (await fetch(`${network.hosts.swapPartner}/pay/${id}`)).text()), 'status')
  const came = async () => {
    const states = await Promise.all([...orders].map(stateOf))
    return states.filter((state) => state === 'completed').length
  }
  return {
    look,
    press: async () => {
      const [{ startSwap }, { chainById }] = await Promise.all([
        import('#wallet-screens/coins/swap/start-swap.ts'),
        import('#chains/catalogue/coins.ts'),
      ])
      const seen = await shown()
      const coin = chainById('sol')
      if (!coin) throw new Error('There is no SOL.')
      const choice = { ...seen, coin: { ...coin, id: 'sol' as const }, accepted: false }
      await startSwap(choice, ({ id }) => void orders.add(id))
    },
    came,
    // Does what the swap screen does: asks how each swap went, and has the wallet look for the BSV that came in.
    later: async () => {
      const [{ changeZortaSwap }, { ZORTA_FINAL_STATUSES, zortaSwapStatus }] = await Promise.all([
        import('#chains/swap/kept-swaps.ts'),
        import('#chains/swap/status.ts'),
      ])
      for (const id of orders) {
        const { status, payoutTxid } = await zortaSwapStatus(id)
        const done = ZORTA_FINAL_STATUSES.includes(status)
        const kept = changeZortaSwap(id, { status, payoutTxid, done })
        if (kept?.to === 'BSV' && done)
          await window.quenrix.wallet.refresh(undefined, { coins: 'moved', delivered: kept.toAddress })
      }
    },
  }
}

export const SWAPS = {
  'swaps BSV into SOL': (town, id) => {
    // The swap screen takes no dollars, so the amount stays the same when the price moves.
    const satoshis = 100_000 + id
    const amount = fromUnits(BigInt(satoshis), BSV_DECIMALS)
    return { ...swap(town, { from: 'BSV', to: 'SOL', amount }), cost: () => satoshis }
  },

  'swaps SOL into BSV': async (town, id) => {
    const { sol } = town.network.chains.coins
    const own = (await window.quenrix.chains.accounts()).sol ?? ''
    const amount = `0.1${String(id).padStart(6, '0')}`
    const lamports = Number(toUnits(amount, SOL_DECIMALS))
    sol.pay(own, 1_000_000_000n)
    const held = sol.balance(own)
    return {
      ...swap(town, { from: 'SOL', to: 'BSV', amount }),
      cost: () => lamports,
      handOver: 'solana',
      // Without the fees.
      paid: () => Math.round(Number(held - sol.balance(own)) / lamports) * lamports,
    }
  },

  'gets the BSV that it lacks for SOL': async ({ network }, id) => {
    const { sol } = network.chains.coins
    const own = (await window.quenrix.chains.accounts()).sol ?? ''
    sol.pay(own, 1_000_000_000n)
    const held = sol.balance(own)
    // The satoshis to get: more than an earlier swap may have left over, so that a new one is needed.
    const toSat = 1_000_000 + 10 * id
    const came = () =>
      [...network.main.transactions()].flatMap(({ outputs }) => outputs).filter(({ satoshis }) => satoshis === toSat)
        .length
    const costs = new Set<number>()
    let lamports = 0
    let closeEarlier = () => {}
    return {
      press: async () => {
        // The dialog of an earlier press would cover the button, so the user has closed it.
        closeEarlier()
        const closing = new AbortController()
        let isClosed = false
        const close = () => {
          isClosed = true
          closing.abort()
        }
        closeEarlier = close
        const [{ getBsv }, { zortaQuoteForBsv }, { listen }] = await Promise.all([
          import('#wallet-screens/cover/get-bsv.ts'),
          import('#chains/swap/checkout.ts'),
          import('#common/events.ts'),
        ])
        const stop = listen('quenrix:locking', () => closing.abort(new Error('The screen was closed.')))
        // Once the coin has been paid, the user may close the dialog, and does so here.
        const tell = (step: number) => step > 0 && close()
        try {
          const { sourceId, sol: address } = await window.quenrix.chains.accounts()
          const quote = await zortaQuoteForBsv(toSat, 'SOL')
          closing.signal.throwIfAborted()
          lamports = Number(toUnits(quote.amount, SOL_DECIMALS))
          costs.add(lamports)
          const coin = { chain: 'sol', asset: 'SOL', address: address ?? '', holds: '1', price: null } as const
          await getBsv({ coin, quote, sourceId, moveAccepted: false }, tell, closing.signal)
        } catch (error) {
          if (!isClosed) throw error
        } finally {
          stop()
        }
      },
      cost: () => lamports,
      costs,
      handOver: 'solana',
      paid: () => {
        const spent = Number(held - sol.balance(own))
        // Without the fee.
        return [...costs].find((cost) => spent - cost >= 0 && spent - cost < 50_000) ?? spent
      },
      came,
      later: async () => {
        // The swap partner only looks for payments now and then.
        for (let looks = 0; looks < 200 && sol.balance(own) < held && came() === 0; looks++)
          await new Promise((done) => setTimeout(done, 50))
        await window.quenrix.wallet.refresh(undefined, { coins: 'moved' })
      },
    }
  },
} satisfies Record<string, Kind>
