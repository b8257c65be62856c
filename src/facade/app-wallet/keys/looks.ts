// Looks up addresses on the chain for web pages, for instance before a key signs. Each site gets one look-up at a time,
// so that a hostile page can't delay what the user waits for.
import { txosForAddress } from '#chain/indexer/unspent.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { needCount, type PageArgs } from '../page-args.ts'
import { pageIsGone } from '../permissions/while-there.ts'
import type { AppWalletState } from '../state.ts'

/** How many addresses the explorer answers for at once. */
const AT_ONCE = 20

export class SiteLooks {
  #turn: Promise<unknown> = Promise.resolve()
  #asked = 0
  /** The addresses that are being asked about, and how many calls wait for each. */
  readonly #waiting = new Map<string, number>()
  /**
   * The result of the latest look-up. It also answers the calls numbered up to `upTo`, which came before that look-up
   * began.
   */
  #last: { paid: ReadonlyMap<string, boolean>; upTo: number } = { paid: new Map(), upTo: 0 }

  /**
   * Waits until everything that the site asked before is answered, then calls `ask`. Throws if the page is gone by
   * then.
   */
  inTurn<Answer>(app: AppWalletState, ask: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#turn.then(() => {
      if (!app.isThere()) throw pageIsGone()
      return ask()
    })
    this.#turn = answer.catch(() => {})
    return answer
  }

  /**
   * Whether there is anything at the address. If many inputs are signed at once, their addresses are looked up
   * together.
   */
  async look(app: AppWalletState, address: string): Promise<boolean> {
    const number = ++this.#asked
    this.#waiting.set(address, (this.#waiting.get(address) ?? 0) + 1)
    try {
      return await this.inTurn(app, async () => {
        const known = this.#last.upTo >= number ? this.#last.paid.get(address) : undefined
        if (known !== undefined) return known
        const upTo = this.#asked
        const others = [...this.#waiting.keys()].filter((one) => one !== address)
        const paid = await arePaid(app, [address, ...others.slice(0, AT_ONCE - 1)])
        this.#last = { paid, upTo }
        return paid.get(address) ?? true
      })
    } finally {
      const left = (this.#waiting.get(address) ?? 0) - 1
      if (left > 0) this.#waiting.set(address, left)
      else this.#waiting.delete(address)
    }
  }
}

export function looksOf(app: AppWalletState, site: string): SiteLooks {
  const looks = app.looks.get(site) ?? new SiteLooks()
  app.looks.set(site, looks)
  return looks
}

export const liesOnChain = (app: AppWalletState, site: string, address: string): Promise<boolean> =>
  looksOf(app, site).look(app, address)

export const getHeight = async (app: AppWalletState, _: PageArgs, site: string) => ({
  height: await looksOf(app, site).inTurn(app, () => app.wallet.chainHeight('soon')),
})

export async function getHeaderForHeight(app: AppWalletState, args: PageArgs, site: string) {
  const height = needCount(args, 'height')
  return { header: await looksOf(app, site).inTurn(app, () => app.wallet.blockHeader(height, 'soon')) }
}

/**
 * Whether there is anything at each address. Asks the explorer for money, and the indexer for pieces, tokens and
 * Sigils. If one of them cannot say, that counts as a yes. Does not rely on the wallet's own lists, which may be out of
 * date.
 */
async function arePaid({ wallet }: AppWalletState, addresses: readonly string[]): Promise<Map<string, boolean>> {
  const few = addresses.length > 1 ? await wallet.woc.unspentFew(addresses, 'soon') : null
  const isPaid = async (address: string): Promise<boolean> => {
    const listed = few?.get(address)
    const [coins, pieces] = await Promise.all([
      listed?.whole ? listed.result.length > 0 : hasCoins(wallet, address),
      txosForAddress(address, { maxPerAddress: 1 }).catch(() => null),
    ])
    return coins || !pieces || pieces.txos.length > 0
  }
  return new Map(await mapLimited(addresses, 4, async (address) => [address, await isPaid(address)] as const))
}

async function hasCoins({ woc }: MasterWallet, address: string): Promise<boolean> {
  const coins = await woc.unspentAll(address, 'soon').catch(() => null)
  return !coins || coins.result.length > 0 || coins.error !== ''
}
