// Before a key signs, the chain is asked whether something lies there. Pages sign many things at once, and a hostile one never
// ends: so each site has one look at a time, behind whatever the user waits for.
import { txosForAddress } from '#chain/indexer/unspent.ts'
import { pageIsGone } from '../permissions/while-there.ts'
import type { AppWalletState } from '../state.ts'

export class SiteLooks {
  #turn: Promise<unknown> = Promise.resolve()
  #asked = 0
  #last: { address: string; answer: boolean; upTo: number } | null = null

  /** Whether something lies at the address. Whoever asked for the same one before a look began shares its answer. */
  look(app: AppWalletState, address: string): Promise<boolean> {
    const number = ++this.#asked
    const look = this.#turn.then(async () => {
      if (!app.isThere()) throw pageIsGone()
      const last = this.#last
      if (last?.address === address && last.upTo >= number) return last.answer
      const upTo = this.#asked
      const answer = await isPaid(app, address)
      this.#last = { address, answer, upTo }
      return answer
    })
    this.#turn = look.catch(() => {})
    return look
  }
}

export function liesOnChain(app: AppWalletState, site: string, address: string): Promise<boolean> {
  const looks = app.looks.get(site) ?? new SiteLooks()
  app.looks.set(site, looks)
  return looks.look(app, address)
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
