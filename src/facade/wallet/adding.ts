// Adds wallets to the app. Each one is saved first; its coins are read while the user goes on.
import { readBackup } from '#chain/backup/backup-file.ts'
import { isValidMnemonic, normaliseMnemonic } from '#chain/keys/bip39.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { parseJson, pick } from '#common/json.ts'
import type { HiddenYours } from '#common/types/facade-wallet.ts'
import type { WalletSource, WalletState } from '#common/types/wallet.ts'
import type { VaultFile } from '#common/types/wallet-file.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { isYoursExport } from '#engine/sources/yours-export.ts'
import { tellProgress } from '../progress.ts'
import { labelOf, readInBackground } from '../reading/background-read.ts'
import { dropWaitingSave, saveNow } from '../saving.ts'
import { requireWallet } from '../session.ts'
import { unpack } from '../vault/belongings/belongings.ts'
import { restoreBelongings } from '../vault/belongings/left-behind.ts'
import { saveWithoutTrust } from '../vault/brought-file.ts'
import { isVaultFile, NOT_A_QUENRIX_FILE } from '../vault/copies.ts'
import { addMissing } from '../vault/kept-beside.ts'
import { unseal } from '../vault/sealing/seal.ts'
import { saveOrUndo } from './save-or-undo.ts'

/**
 * Saves the wallets that came in, begins to read them, and returns the new state. Wallets that were here before are in
 * `here`, too: these only got more keys.
 */
async function saveAndRead(
  engine: MasterWallet,
  sources: readonly WalletSource[],
  here: readonly WalletSource[] = [],
): Promise<WalletState> {
  // Even if this can't be saved, wallets that were here before keep their new keys: money may lie there.
  const added = sources.filter((source) => !here.includes(source))
  await saveWithoutTrust(engine, added, () => saveOrUndo(engine, () => takeOutAgain(engine, added)))
  // The user may have had these wallets here before and started over. Bring back the notes that were put aside then.
  // Without them, a payment that was under way would be made a second time.
  await restoreBelongings(engine)
  const ids = sources.map(({ id }) => id)
  if (ids.length > 0) readInBackground(engine, ids, labelOf(sources))
  return engine.state()
}

/** Takes out new wallets that could not be saved. */
function takeOutAgain(engine: MasterWallet, sources: readonly WalletSource[]): void {
  for (const { id } of sources) engine.takeOut(id)
  // Coins at a watched address had moved to the wallet with its key. Read them again for the wallet that watches.
  const addresses = new Set(sources.flatMap(({ keys }) => keys.map(({ address }) => address)))
  const watching = engine.sources.filter(
    ({ kind, keys }) => kind === 'watch' && keys.some(({ address }) => addresses.has(address)),
  )
  const ids = watching.map(({ id }) => id)
  if (ids.length > 0) readInBackground(engine, ids, labelOf(watching), { kind: 'auto' })
}

/**
 * Throws the error with which the engine refused keys. First saves what is not saved yet: if the keys are here already,
 * they may come from an earlier try that found no room on the device.
 */
async function refuse(refusal: unknown): Promise<never> {
  if (dropWaitingSave()) await saveNow()
  throw refusal
}

/** `kind`: true for the phrase of a Quenrix wallet, "yours" or "twetch" for one from that app, otherwise false. */
export async function addMnemonic(
  phrase: string,
  label = '',
  passphrase = '',
  kind: boolean | 'yours' | 'twetch' = false,
): Promise<WalletState> {
  const engine = requireWallet()
  if (!isValidMnemonic(phrase))
    throw new Failure('invalid', 'That recovery phrase is not valid. Check the spelling of each word.')
  if (kind === 'twetch') return saveAndRead(engine, [await engine.addTwetch(phrase, label, tellProgress, passphrase)])
  const here = engine.sources.find(
    (source) =>
      source.kind === 'mnemonic' &&
      normaliseMnemonic(source.secret) === normaliseMnemonic(phrase) &&
      (source.passphrase ?? '') === passphrase &&
      (source.origin === 'yours') === (kind === 'yours'),
  )
  // A second wallet with the same words would show 0, since its money counts with the first.
  if (here) throw new Failure('refused', `You already have these words here, in your wallet "${here.label}".`)
  const [usualLabel, role] =
    kind === true
      ? (['Quenrix', 'native'] as const)
      : ([kind === 'yours' ? 'Yours' : 'Imported wallet', 'imported'] as const)
  const options = { yours: kind === 'yours' }
  return saveAndRead(engine, [
    await engine.addMnemonic(phrase, label || usualLabel, tellProgress, passphrase, role, options),
  ])
}

export async function addWatch(addresses: string, label?: string): Promise<WalletState> {
  const engine = requireWallet()
  return saveAndRead(engine, [engine.addWatch(addresses, label || 'Watching')])
}

export async function addWif(keys: string, label?: string): Promise<WalletState> {
  const engine = requireWallet()
  return saveAndRead(engine, [await engine.addWif(keys, label || 'Imported keys')])
}

export async function appendWif(sourceId: string, wif: string): Promise<WalletState> {
  const engine = requireWallet()
  const source = await engine.appendWif(sourceId, wif).catch(refuse)
  return saveAndRead(engine, [source], [source])
}

export async function addTripcode(secret: string, label?: string): Promise<WalletState> {
  const engine = requireWallet()
  return saveAndRead(engine, [await engine.addTripcode(secret, label || 'Tripcode')])
}

export async function addYours(keyExport: string, label?: string): Promise<WalletState> {
  const engine = requireWallet()
  return saveAndRead(engine, [await engine.addYours(keyExport, label || 'Yours', tellProgress)])
}

/** Finds identities of the Yours wallet in the recovery phrases that are already here. */
export const yoursHidden = async (skipIds?: string[]): Promise<HiddenYours> =>
  requireWallet().yoursHidden((skipIds ?? []).map(String))

export async function addYoursFrom(
  sourceId: string,
  label?: string,
): Promise<{ state: WalletState; sourceId: string }> {
  const engine = requireWallet()
  const source = await engine.addYoursFrom(sourceId, label || 'Yours', tellProgress)
  return { state: await saveAndRead(engine, [source]), sourceId: source.id }
}

/** Adds the wallets of a backup, a Yours export or a sealed wallet file. */
export async function addFromFile(text: string, password = ''): Promise<WalletState> {
  const engine = requireWallet()
  const { sources: here } = engine
  if (readBackup(text)) return saveAndRead(engine, await engine.restoreBackup(text).catch(refuse), here)
  if (isYoursExport(text)) return saveAndRead(engine, [await engine.addYours(text, 'Yours', tellProgress)])
  const file = parseJson(text)
  if (!isSealed(file)) throw new Failure('invalid', NOT_A_QUENRIX_FILE)
  const contents = await unseal(file, password)
  // Compare only with the first wallet: a stranger may know the words of a later one.
  const [first] = engine.sources
  const isOwn = contents.sources.some(({ kind, secret }) => kind !== 'watch' && secret === first?.secret)
  if (!isOwn) return saveAndRead(engine, await engine.addSourcesFrom(contents.sources).catch(refuse), here)
  // This is a file of the user's own wallet, so take over more of it than its wallets.
  await unpack(contents)
  addMissing(engine.export(), contents)
  const { sites = [], ...rest } = contents
  const known = new Set(engine.sitesList().map(({ site }) => site))
  engine.saveSites([...engine.sitesList(), ...sites.filter(({ site }) => !known.has(site))])
  const added = await engine.addSourcesFrom(rest.sources).catch((error: unknown) => {
    // Every wallet in the file may be here already.
    if (codeOf(error) !== 'invalid') throw error
    return []
  })
  const state = await saveAndRead(engine, added, here)
  // What found no room is still in the contents.
  if (contents.belongings ?? contents.shelves) announce('quenrix:told', { tone: 'bad', text: NO_ROOM })
  return state
}

const NO_ROOM =
  'Your wallets are here, but this device has no room for everything else in the file. Free some space, then add the file again.'

const isSealed = (file: unknown): file is VaultFile =>
  isVaultFile(file) && file.ciphertext !== '' && typeof pick(file, 'version') === 'number'
