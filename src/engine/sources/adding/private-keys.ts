// Wallets of imported private keys.
import { tripcodeKey } from '#chain/keys/tripcode.ts'
import { addressesForWif, loadWif, splitWifs, wifOf } from '#chain/keys/wif.ts'
import { breather, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { newId } from '#common/random.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { enter } from '../enter.ts'
import { joinKeys, loadMaterial } from '../keys.ts'
import { neverUsed } from '../restoring/probes.ts'

/** Adds the private keys in a text as one wallet. */
export async function addWif(
  wallet: MasterWallet,
  text: string,
  label: string,
  role: WalletSource['role'] = 'imported',
): Promise<WalletSource> {
  const wifs = splitWifs(text)
  if (wifs.length === 0) {
    // `loadWif` throws an error that says what a key looks like.
    loadWif(text)
    throw new Failure('invalid', 'No valid private keys found in that text.')
  }
  return addKeys(wallet, wifs, { label, role, origin: 'other' })
}

/** Adds the wallet of a tripcode. Its only key is made from the tripcode's secret, and is the identity key as well. */
export async function addTripcode(wallet: MasterWallet, secret: string, label: string): Promise<WalletSource> {
  if (!secret) throw new Failure('invalid', 'A tripcode needs its secret: the part after the # when you signed in.')
  const identityWif = wifOf(await tripcodeKey(secret))
  return addKeys(wallet, [identityWif], { label, role: 'imported', origin: 'tripcode', identityWif })
}

async function addKeys(
  wallet: MasterWallet,
  wifs: readonly string[],
  about: Pick<WalletSource, 'label' | 'role' | 'origin' | 'identityWif'>,
): Promise<WalletSource> {
  const id = newId()
  const keys = entriesOf(wifs, await formsToWatch(wallet, wifs), id)
  const source: WalletSource = {
    id,
    kind: 'wif',
    ...about,
    secret: wifs.join('\n'),
    createdAt: now(),
    activeTemplates: templatesOf(keys),
    keys,
  }
  return enter(wallet, source)
}

/**
 * Adds private keys to a wallet of private keys. The wallet keeps all keys that it had, including those of received
 * payments.
 */
export async function appendWif(wallet: MasterWallet, sourceId: string, text: string): Promise<WalletSource> {
  const before = splitWifs(keysWallet(wallet, sourceId).secret)
  const added = splitWifs(text).filter((wif) => !before.includes(wif))
  if (added.length === 0) throw new Failure('invalid', 'Those keys are already in this wallet.')
  const forms = await formsToWatch(wallet, [...before, ...added])

  ensureOpen(wallet)
  // More keys may have been added in the meantime. The path of a key is its place in the list, so use the list as it is
  // now.
  const source = keysWallet(wallet, sourceId)
  const wifs = [...new Set([...splitWifs(source.secret), ...added])]
  source.secret = wifs.join('\n')
  source.keys = joinKeys(source.keys, entriesOf(wifs, forms, sourceId))
  source.activeTemplates = [...new Set([...source.activeTemplates, ...templatesOf(source.keys)])]
  loadMaterial(wallet, source)
  wallet.invalidateKeys()
  return source
}

function keysWallet(wallet: MasterWallet, sourceId: string): WalletSource {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (source?.kind !== 'wif') throw new Failure('invalid', 'That is not an imported-key wallet.')
  return source
}

/** One of the addresses of a private key: the usual one, or the old one of its uncompressed form. */
type Form = Pick<KeyEntry, 'address' | 'templateId' | 'compressed'>

const usualForm = (address: string): Form => ({ address, templateId: 'wif', compressed: true })
const oldForm = (address: string): Form => ({ address, templateId: 'wif-uncompressed', compressed: false })

/** The addresses to watch for each key. The old form is watched only if it was used, or if nobody can tell. */
async function formsToWatch(wallet: MasterWallet, wifs: readonly string[]): Promise<Map<string, Form[]>> {
  const addresses: { wif: string; compressed: string; uncompressed: string }[] = []
  const breathe = breather()
  for (const wif of wifs) {
    addresses.push({ wif, ...addressesForWif(loadWif(wif)) })
    await breathe()
  }
  const unused = await neverUsed(
    wallet,
    addresses.map(({ uncompressed }) => uncompressed),
  )
  return new Map(
    addresses.map(({ wif, compressed, uncompressed }) => [
      wif,
      unused.has(uncompressed) ? [usualForm(compressed)] : [usualForm(compressed), oldForm(uncompressed)],
    ]),
  )
}

/** The key entries of some private keys; the path of each tells its place in the list ("wif:0"). */
const entriesOf = (wifs: readonly string[], forms: ReadonlyMap<string, Form[]>, sourceId: string): KeyEntry[] =>
  wifs.flatMap((wif, place) =>
    (forms.get(wif) ?? []).map((form) => ({
      ...form,
      path: `${form.compressed ? 'wif' : 'wif-u'}:${place}`,
      sourceId,
    })),
  )

/** The key entries of some private keys, with only the usual address of each. */
export const usualEntries = (wifs: readonly string[], sourceId: string): KeyEntry[] =>
  entriesOf(wifs, new Map(wifs.map((wif) => [wif, [usualForm(addressesForWif(loadWif(wif)).compressed)]])), sourceId)

const templatesOf = (keys: readonly KeyEntry[]): string[] =>
  keys.some(({ templateId }) => templateId === 'wif-uncompressed') ? ['wif', 'wif-uncompressed'] : ['wif']
