// What the wallet file keeps beside the wallets, when it comes in after its words were typed: what sites left with the user, and how
// to spend it, and the names of those who were paid. No phrase leads back to any of it.
import type { AppWalletStorage } from '#common/types/app-wallet.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'

/** Adds what the file has and the open wallet lacks. */
export function takeKept(contents: WalletContents, { brc100, payees }: WalletContents): void {
  contents.payees = joined(contents.payees, payees, ({ txid }) => txid)
  contents.brc100 ??= { actions: [], certificates: [], baskets: {} }
  // Pages work with this very record.
  if (brc100) Object.assign(contents.brc100, joinedStorage(contents.brc100, brc100))
}

const joinedStorage = (here: AppWalletStorage, there: AppWalletStorage): AppWalletStorage => ({
  actions: joined(here.actions, there.actions, ({ txid }) => txid),
  certificates: joined(here.certificates, there.certificates, ({ signature }) => signature),
  baskets: { ...there.baskets, ...here.baskets },
  locked: [...(here.locked ?? []), ...(there.locked ?? [])],
  sealed: joined(here.sealed, there.sealed, ({ protocol }) => protocol).map(({ protocol, sites }) => {
    const others = there.sealed?.find((one) => one.protocol === protocol)?.sites ?? []
    return { protocol, sites: [...new Set([...sites, ...others])].slice(0, 2) }
  }),
  twetchLinks: joined(here.twetchLinks, there.twetchLinks, ({ txid }) => txid),
})

/** Both lists, the own entries first; `nameOf` tells which are the same. */
function joined<Entry>(
  here: readonly Entry[] = [],
  there: readonly Entry[] = [],
  nameOf: (entry: Entry) => string,
): Entry[] {
  const known = new Set(here.map(nameOf))
  return [...here, ...there.filter((entry) => !known.has(nameOf(entry)))]
}
