// The first wallet of a device: a new one, or what the user brings along.
import { readBackup } from '#chain/backup/backup-file.ts'
import { isValidMnemonic } from '#chain/keys/bip39.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { addressesInUse } from '#engine/sources/in-use.ts'
import { neverUsed } from '#engine/sources/restoring/probes.ts'
import { tellProgress } from '../progress.ts'
import { labelOf, readInBackground } from '../reading/background-read.ts'

/** What a user may bring. If there are several, the last one in this list counts. */
interface Brought {
  phrase?: string
  yoursExport?: string
  twetchPhrase?: string
  backupText?: string
}

/** Checks a Twetch phrase or a backup file before anything is opened. The rest is checked when the wallet is made. */
export function checkBrought({ twetchPhrase, backupText }: Brought): void {
  if (twetchPhrase?.trim() && !isValidMnemonic(twetchPhrase))
    throw new Failure('invalid', 'That recovery phrase is not valid. Check the spelling of each word.')
  if (backupText?.trim() && !readBackup(backupText)) throw new Failure('invalid', 'That is not a Quenrix backup file.')
}

interface Made {
  /** The words of the user's own wallet: new ones, or those that the user typed. */
  newRecoveryPhrase?: string
  /** The wallets to read once the file is saved. */
  toRead: WalletSource[]
  label?: string
  /** The wallet whose history to search for Sigils (collectibles) that the indexer missed. */
  toSearch?: WalletSource
}

/** Makes the first wallet in an empty engine. */
export async function makeFirstWallet(engine: MasterWallet, brought: Brought): Promise<Made> {
  const { phrase, yoursExport, twetchPhrase, backupText } = brought
  if (backupText?.trim()) {
    const toRead = await engine.restoreBackup(backupText, { first: true })
    const apart = engine.apartSourceIds()
    if (engine.nativeSources().some(({ id }) => !apart.has(id))) return { toRead }
    const { recoveryPhrase } = await engine.createNativeWallet('Quenrix')
    return { toRead, newRecoveryPhrase: recoveryPhrase }
  }
  if (twetchPhrase?.trim()) {
    const { source, twetch, recoveryPhrase } = await engine.restoreFirstFromTwetch(twetchPhrase, tellProgress)
    return { toRead: [source, twetch], label: twetch.label, newRecoveryPhrase: recoveryPhrase }
  }
  if (yoursExport) return { toRead: [await engine.restoreFirstFromYours(yoursExport, tellProgress)] }
  if (phrase) {
    const { source, yours } = await engine.restoreFirst(phrase, tellProgress)
    const toRead = yours && yours !== source ? [source, yours] : [source]
    return source.role === 'native'
      ? { toRead, label: source.label, newRecoveryPhrase: source.secret, toSearch: source }
      : { toRead, label: source.label }
  }
  const { recoveryPhrase } = await engine.createNativeWallet('Quenrix')
  return { toRead: [], newRecoveryPhrase: recoveryPhrase }
}

/** Reads the wallets from the chain while the user goes on. */
export function readFirstWallet(engine: MasterWallet, { toRead, label = labelOf(toRead), toSearch }: Made): void {
  if (toRead.length === 0) return
  const ids = toRead.map(({ id }) => id)
  const search = async ({ id }: WalletSource) => {
    const isRead = (await engine.keepKeys()) || Boolean(engine.books.get(id)?.pulledAt)
    const text = isRead ? (await areUnused(engine, toRead)) && UNUSED : KEYS_UNREAD
    if (text) announce('quenrix:told', { tone: 'bad', text })
    await engine.deepScan([id])
  }
  readInBackground(engine, ids, label, toSearch ? { after: () => search(toSearch) } : {})
}

const UNUSED =
  'No BSV was found with these words. If you expected some, check each word and their order on your paper, and whether they had an extra password. Then bring them in with Add a wallet. If you know an address that was paid, "Find a missing asset" in the advanced settings looks for it.'

/** The words alone don't lead to derived keys, at which people and web pages pay the user. */
const KEYS_UNREAD =
  'Money that people or web pages paid you may be missing here: the network has not given your list of addresses yet. If you have a backup file or a wallet file, it brings everything back.'

/**
 * Whether it is certain that these wallets were never used. The user may have mistyped the phrase: with twelve
 * words, one mistake in sixteen makes another valid phrase, whose wallet is empty.
 */
async function areUnused(engine: MasterWallet, sources: readonly WalletSource[]): Promise<boolean> {
  const areKeysKnown = !sources.some(({ walkAll }) => walkAll)
  const addresses = sources.flatMap(({ keys }) => keys.map(({ address }) => address))
  // Look at the wallet's own lists first: the explorer's lists leave out what came with pieces and tokens.
  if (!areKeysKnown || addressesInUse(engine).size > 0) return false
  const unused = await neverUsed(engine, addresses)
  return addresses.every((address) => unused.has(address))
}
