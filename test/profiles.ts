// Several people at once in one test. Each has their own copy of the app's modules, as in a separate browser profile.
// Import `page-in-node.ts` first.
import { AsyncLocalStorage } from 'node:async_hooks'
import { vi } from 'vitest'
import type { Quenrix } from '#common/types/facade.ts'
import type { AccountSigner } from '#people/web-account/account-signer.ts'
import type { Network } from '../network/open.ts'
import { type FacadeAnswers, fakeFacade } from './fake-facade.ts'
import { walletOf } from './person.ts'

const inFront = new AsyncLocalStorage<Quenrix>()

export interface Profile<Modules> {
  /** Runs something as this person: `ann.as(({ chat }) => chat.sendSealed(room, 'hello'))`. */
  as<Result>(work: (modules: Modules) => Result): Result
}

/** Opens a profile. `load` imports the modules that it needs, by `import()`; `more` are members of its wallet. */
export async function profileOf<Modules>(
  network: Network,
  who: AccountSigner,
  load: () => Promise<Modules>,
  more: FacadeAnswers['wallet'] = {},
): Promise<Profile<Modules>> {
  fakeFacade({ wallet: { ...walletOf(network, who), varnokKept: keptSeals(who), ...more } })
  const facade = window.quenrix
  // Work goes on as the person who began it, even after an `await`.
  Object.defineProperty(window, 'quenrix', {
    configurable: true,
    get: () => inFront.getStore() ?? facade,
    set: (quenrix: Quenrix) => Object.defineProperty(window, 'quenrix', { value: quenrix, writable: true }),
  })
  vi.resetModules()
  return inFront.run(facade, async () => {
    const { setHosts } = await import('#common/hosts.ts')
    setHosts(network.hosts)
    const modules = await load()
    return { as: (work) => inFront.run(facade, () => work(modules)) }
  })
}

/** What the wallet seals for itself on this device. */
function keptSeals(who: AccountSigner) {
  return async (what: 'salt' | 'seal' | 'open', value = ''): Promise<string> => {
    if (what === 'salt') return (await who.varnokSelfId()).padEnd(64, '0')
    return what === 'open' ? who.varnokSelfOpen(value) : (await who.varnokSelf(value)).box
  }
}
