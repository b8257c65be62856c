import { firstAhead } from '../lazily.ts'

/** What opens, saves and locks a wallet. */
export const loadEngine = firstAhead(() =>
  Promise.all([
    import('#engine/open-wallet.ts'),
    import('../while-open.ts'),
    // What pays: a connection that drops as the first payment begins would leave that one in doubt.
    import('../wallet/paying.ts'),
    import('../services/pay.ts'),
    import('../services/paymail.ts'),
    import('../services/mnee.ts'),
    import('../services/chains.ts'),
    import('../under-way.ts'),
    import('./seal.ts'),
    import('./trim.ts'),
    import('./first-wallet.ts'),
  ]),
)
