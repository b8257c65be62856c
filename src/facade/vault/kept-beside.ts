// Takes over what else is in a wallet file, for users who first typed the words and then bring the file: what sites
// keep in the wallet, such as outputs and how to spend them, and the names of people who were paid. A recovery phrase
// alone can't bring any of this back.
import type { AppCertificate, AppWalletStorage } from '#common/types/app-wallet.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'

/** Adds what the file has and the open wallet lacks. */
export function addMissing(contents: WalletContents, { brc100, payees, ombricks, handcashMe }: WalletContents): void {
  contents.payees = joined(contents.payees, payees, ({ txid }) => txid)
  contents.ombricks = joined(contents.ombricks, ombricks, (notes) => JSON.stringify(notes))
  contents.handcashMe ??= handcashMe ?? null
  contents.brc100 ??= { actions: [], certificates: [], baskets: {} }
  // Change the record in place, because pages already work with it.
  if (brc100) Object.assign(contents.brc100, joinedStorage(contents.brc100, brc100))
}

const joinedStorage = (here: AppWalletStorage, there: AppWalletStorage): AppWalletStorage => ({
  actions: joined(here.actions, there.actions, ({ txid }) => txid),
  certificates: joinedCertificates(here.certificates, there.certificates),
  baskets: { ...there.baskets, ...here.baskets },
  locked: joined(here.locked, there.locked, ({ site }) => site).map(({ site, outputs }) => {
    const others = there.locked?.find((one) => one.site === site)?.outputs
    return { site, outputs: { ...others, ...outputs } }
  }),
  sealed: joined(here.sealed, there.sealed, ({ protocol }) => protocol).map(({ protocol, sites }) => {
    const others = there.sealed?.find((one) => one.protocol === protocol)?.sites ?? []
    return { protocol, sites: [...new Set([...sites, ...others])].slice(0, 2) }
  }),
  twetchLinks: joined(here.twetchLinks, there.twetchLinks, ({ txid }) => txid),
})

/** Joins two lists of certificates. If only one copy of a certificate has the keys to its fields, keeps that copy. */
function joinedCertificates(here: readonly AppCertificate[], there: readonly AppCertificate[]): AppCertificate[] {
  const nameOf = ({ type, certifier, serialNumber, signature }: AppCertificate) =>
    JSON.stringify([type, certifier, serialNumber, signature])
  const hasKeys = ({ keyring }: AppCertificate) => keyring !== undefined
  const whole = joined(here.filter(hasKeys), there.filter(hasKeys), nameOf)
  return joined(whole, joined(here, there, nameOf), nameOf)
}

/** Joins two lists, with the entries of this device first. `nameOf` tells which are the same. */
function joined<Entry>(
  here: readonly Entry[] = [],
  there: readonly Entry[] = [],
  nameOf: (entry: Entry) => string,
): Entry[] {
  const known = new Set(here.map(nameOf))
  return [...here, ...there.filter((entry) => !known.has(nameOf(entry)))]
}
