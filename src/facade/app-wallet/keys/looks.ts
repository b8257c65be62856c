// What pages have the wallet ask the chain, before a key signs for instance. They ask many things at once, and a hostile one never
// ends: so each site has one look at a time, behind whatever the user waits for.
import { txosForAddress } from '#chain/indexer/unspent.ts'
import { needCount, type PageArgs } from '../page-args.ts'
import { pageIsGone } from '../permissions/while-there.ts'
import type { AppWalletState } from '../state.ts'

export class SiteLooks {
  #turn: Promise<unknown> = Promise.resolve()
  #asked = 0
  #last: { address: string; answer: boolean; upTo: number } | null = null

  /** Asks when what the site wanted to know before is answered, and not at all for a page that is gone. */
  inTurn<Answer>(app: AppWalletState, ask: () => Promise<Answer>): Promise<Answer> {
    const answer = this.#turn.then(() => {
      if (!app.isThere()) throw pageIsGone()
      return ask()
    })
    this.#turn = answer.catch(() => {})
    return answer
  }

  /** Whether something lies at the address. Whoever asked for the same one before a look began shares its answer. */
  look(app: AppWalletState, address: string): Promise<boolean> {
    const number = ++this.#asked
    return this.inTurn(app, async () => {
      const last = this.#last
      if (last?.address === address && last.upTo >= number) return last.answer
      const upTo = this.#asked
      const answer = await isPaid(app, address)
      this.#last = { address, answer, upTo }
      return answer
    })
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
 * As long as a page is in front, the wallet reads nothing by itself. The explorer knows of money, the indexer of pieces, tokens
 * and Sigils, too. Who cannot say counts as a yes.
 */
async function isPaid({ wallet }: AppWalletState, address: string): Promise<boolean> {
  const [coins, pieces] = await Promise.all([
    wallet.woc.unspentAll(address, 'soon').catch(() => null),
    txosForAddress(address, { maxPerAddress: 1 }).catch(() => null),
  ])
  return !coins || coins.result.length > 0 || coins.error !== '' || !pieces || pieces.txos.length > 0
}
