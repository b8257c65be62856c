// The words of new wallets. The phone may end the app while they are on the screen, so they are shown at every unlock
// until their user has written them down.
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

/**
 * The ids of the wallets whose words were just written down. If the app is closed now, the wallet file may not say so
 * yet.
 */
const JUST_WRITTEN = 'quenrix.words-written'
/** Marks the wallets that were made on this device. The mark stays here when a wallet is taken to another device. */
const MADE_HERE = 'quenrix.wallet.made-here.'

/** Whether the wallet was made on this device. If so, there is no earlier device that could have left payments open. */
export const isMadeHere = (sourceId: string): boolean => readStored(MADE_HERE + sourceId) !== null

/** Removes the mark of a wallet that the user had on another device and has brought back. */
export const noteBroughtBack = (sourceId: string): void => void writeStored(MADE_HERE + sourceId, null)

/** Notes that the words of a new wallet are not written down yet. Call this before the wallet is saved. */
export function noteNewWords(engine: MasterWallet, phrase: string): void {
  const contents = engine.export()
  const ids = engine.sources.filter(({ secret }) => secret === phrase).map(({ id }) => id)
  contents.unwritten = [...(contents.unwritten ?? []), ...ids]
  for (const id of ids) writeStored(MADE_HERE + id, '1')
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
