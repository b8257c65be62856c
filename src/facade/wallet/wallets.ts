// The wallets inside the app: their names, money and keys, and the settings that they share.
import { generateMnemonic, isValidMnemonic } from '#chain/keys/bip39.ts'
import type { FoundPath, PhraseProbe } from '#common/types/facade-wallet.ts'
import type { WalletSettings, WalletState } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { tellProgress } from '../progress.ts'
import { readInBackground } from '../reading/background-read.ts'
import { requireWallet } from '../session.ts'
import { restoreBelongings } from '../vault/belongings/left-behind.ts'
import { saveWithoutTrust } from '../vault/brought-file.ts'
import { noteNewWords } from '../vault/new-words.ts'
import { saveFound, saveOrUndo } from './save-or-undo.ts'
import { runWithState } from './with-state.ts'

/** Makes a member that changes the wallet, saves it, and returns its new state. `change` returns how to undo it. */
const changing =
  <Args extends unknown[]>(change: (engine: MasterWallet, ...args: Args) => () => void) =>
  async (...args: Args): Promise<WalletState> => {
    const engine = requireWallet()
    await saveOrUndo(engine, change(engine, ...args))
    return engine.state()
  }

/** Changes a wallet, and returns a function that puts back its label, role and origin. */
function changeSource({ sources }: MasterWallet, sourceId: string, change: () => void): () => void {
  const source = sources.find(({ id }) => id === sourceId)
  const { label, role, origin } = source ?? {}
  change()
  return () => source && Object.assign(source, { label, role, origin })
}

export const renameSource = changing((engine, sourceId: string, label: string) =>
  changeSource(engine, sourceId, () => engine.renameSource(sourceId, label)),
)

/** Removes a wallet. First updates its address book, which is needed to find money at derived keys again. */
export async function removeSource(sourceId: string): Promise<WalletState> {
  await requireWallet().syncBeforeLeaving(sourceId)
  const engine = requireWallet()
  await saveOrUndo(engine, engine.removeSource(sourceId))
  return engine.state()
}

export const markAsQuenrix = changing((engine, sourceId: string) =>
  changeSource(engine, sourceId, () => engine.markAsQuenrix(sourceId)),
)

export const settings = changing((engine, patch: Partial<WalletSettings>) => {
  const before: Partial<WalletSettings> = { ...NOT_SET, ...engine.settings }
  engine.updateSettings(patch)
  const changed = Object.keys(patch) as (keyof WalletSettings)[]
  return () => engine.updateSettings(Object.fromEntries(changed.map((name) => [name, before[name]])))
})

/** What these settings mean as long as nobody has set them. */
const NOT_SET = { addressBook: true, wocApiKey: '', indexerApiKey: '' } satisfies Partial<WalletSettings>

export const newSeed = async (): Promise<string> => generateMnemonic()

/** Which identities a phrase would give, and whether they were used; null if the phrase is not valid. */
export async function probePhrase(phrase: string, passphrase = ''): Promise<PhraseProbe | null> {
  if (!isValidMnemonic(phrase)) return null
  const engine = requireWallet()
  const [own, yours] = await Promise.all([
    engine.probeQuenrixPhrase(phrase, passphrase),
    engine.probeYoursPhrase(phrase, passphrase),
  ])
  return { ...own, yours }
}

export async function createNative(label?: string): Promise<{ state: WalletState; recoveryPhrase: string }> {
  const engine = requireWallet()
  const { source, recoveryPhrase } = await engine.createNativeWallet(label || 'Quenrix')
  noteNewWords(engine, recoveryPhrase)
  await saveWithoutTrust(engine, [source], () => saveOrUndo(engine, () => engine.takeOut(source.id)))
  // If the user starts over, the notes of this wallet's payments come back with its words, too.
  await restoreBelongings(engine)
  return { state: engine.state(), recoveryPhrase }
}

/** Moves a wallet's coins to the wallet that the user is on. */
export const migrate = (sourceId: string) => runWithState('moving coins', (engine) => engine.migrateSource(sourceId))

/** Moves a wallet's pieces to the wallet that the user is on. */
export const migrateAssets = (sourceId: string) =>
  runWithState('moving pieces', (engine) => engine.migrateAssets(sourceId))

/** Searches the chain again for all addresses that a wallet's phrase has used. */
export async function rescan(sourceId: string): Promise<WalletState> {
  const engine = requireWallet()
  const { id, label } = await engine.rescan(sourceId, tellProgress)
  await saveFound()
  readInBackground(engine, [id], label, { kind: 'rescan' })
  return engine.state()
}

export const locateAddress = async (sourceId: string, address: string, maxIndex?: number): Promise<FoundPath | null> =>
  requireWallet().locateAddress(sourceId, address, {
    ...(maxIndex !== undefined && { maxIndex }),
    onProgress: (done, total) => tellProgress({ phase: 'locate', done, total }),
  })

export async function adoptPath(
  sourceId: string,
  found: Pick<FoundPath, 'templateId' | 'branch' | 'index'>,
): Promise<{ added: number; state: WalletState }> {
  const engine = requireWallet()
  const added = await engine.adoptPath(sourceId, found, tellProgress)
  await saveFound()
  return { added, state: engine.state() }
}
