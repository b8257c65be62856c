// The words of new wallets. The phone may end the app while they are on the screen, so they are shown at every unlock
// until their user has written them down.
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

/**
 * The ids of the wallets whose words were just written down. If the app is closed now, the wallet file may not say so
 * yet.
 */
const JUST_WRITTEN = 'quenrix.words-written'

/** Notes that the words of a new wallet are not written down yet. Call this before the wallet is saved. */
export function noteNewWords(engine: MasterWallet, phrase: string): void {
  const contents = engine.export()
  const ids = engine.sources.filter(({ secret }) => secret === phrase).map(({ id }) => id)
  contents.unwritten = [...(contents.unwritten ?? []), ...ids]
}

/** The words that still have to be written down, if there are any. */
export function newWords(engine: MasterWallet): { newRecoveryPhrase?: string } {
  const justWritten = readStored(JUST_WRITTEN)?.split(' ')
  if (justWritten) forget(engine, (id) => justWritten.includes(id))
  const { unwritten = [] } = engine.export()
  const source = engine.sources.find(({ id, kind }) => kind === 'mnemonic' && unwritten.includes(id))
  return source ? { newRecoveryPhrase: source.secret } : {}
}

/** Call this once the user has written the words down. `save` writes the wallet file. */
export async function forgetNewWords(engine: MasterWallet, phrase: string, save: () => Promise<void>): Promise<void> {
  const written = engine.sources.filter(({ secret }) => secret === phrase).map(({ id }) => id)
  forget(engine, (id) => written.includes(id))
  writeStored(JUST_WRITTEN, written.join(' '))
  await save()
  writeStored(JUST_WRITTEN, null)
}

function forget(engine: MasterWallet, isWritten: (id: string) => boolean): void {
  const contents = engine.export()
  contents.unwritten = contents.unwritten?.filter((id) => !isWritten(id)) ?? []
}
