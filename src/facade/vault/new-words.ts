// The words of new wallets. The phone may end the app while they are on the screen: so they are shown at every unlock until
// their user has written them down.
import type { MasterWallet } from '#engine/master-wallet.ts'

/** To be called before the wallet is saved. */
export function noteNewWords(engine: MasterWallet, phrase: string): void {
  const contents = engine.export()
  const ids = engine.sources.filter(({ secret }) => secret === phrase).map(({ id }) => id)
  contents.unwritten = [...(contents.unwritten ?? []), ...ids]
}

/** Words that are still to be written down. */
export function newWords(engine: MasterWallet): { newRecoveryPhrase?: string } {
  const { unwritten = [] } = engine.export()
  const source = engine.sources.find(({ id, kind }) => kind === 'mnemonic' && unwritten.includes(id))
  return source ? { newRecoveryPhrase: source.secret } : {}
}

export function forgetNewWords(engine: MasterWallet, phrase: string): void {
  const contents = engine.export()
  const written = new Set(engine.sources.filter(({ secret }) => secret === phrase).map(({ id }) => id))
  contents.unwritten = contents.unwritten?.filter((id) => !written.has(id)) ?? []
}
