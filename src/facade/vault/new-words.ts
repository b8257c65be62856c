// The words of new wallets. The phone may end the app while they are on the screen: so they are shown at every unlock until
// their user has written them down.
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

/** The wallets whose words were just written down: the app may end before the wallet file tells of it. */
const JUST_WRITTEN = 'quenrix.words-written'
/** It stays on the device: wherever else the wallet is opened, it comes from here. */
const MADE_HERE = 'quenrix.wallet.made-here.'

/** Whether the wallet began on this device: none before it can have left anything open. */
export const isMadeHere = (sourceId: string): boolean => readStored(MADE_HERE + sourceId) !== null

/** Its user had it elsewhere, and brings it back. */
export const noteBroughtBack = (sourceId: string): void => void writeStored(MADE_HERE + sourceId, null)

/** To be called before the wallet is saved. */
export function noteNewWords(engine: MasterWallet, phrase: string): void {
  const contents = engine.export()
  const ids = engine.sources.filter(({ secret }) => secret === phrase).map(({ id }) => id)
  contents.unwritten = [...(contents.unwritten ?? []), ...ids]
  for (const id of ids) writeStored(MADE_HERE + id, '1')
}

/** Words that are still to be written down. */
export function newWords(engine: MasterWallet): { newRecoveryPhrase?: string } {
  const justWritten = readStored(JUST_WRITTEN)?.split(' ')
  if (justWritten) forget(engine, (id) => justWritten.includes(id))
  const { unwritten = [] } = engine.export()
  const source = engine.sources.find(({ id, kind }) => kind === 'mnemonic' && unwritten.includes(id))
  return source ? { newRecoveryPhrase: source.secret } : {}
}

/** `save` writes the wallet file. */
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
