// Wallets leaving the app: as files, as words, on the screen. All but `saveText` check the password against the wallet
// file.
import { utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { DEFAULT_SETTINGS } from '#common/settings.ts'
import { slugOf } from '#common/texts/short-text.ts'
import type { SavedFile } from '#common/types/facade.ts'
import type { BackupRequest } from '#common/types/facade-wallet.ts'
import type { SourceKind, WalletSource } from '#common/types/wallet.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import { phone } from '#phone/phone.ts'
import { sealWallet } from '../saving.ts'
import { requireWallet, session } from '../session.ts'
import { withBelongings } from '../vault/belongings/belongings.ts'
import { openVaultFile } from '../vault/open-file.ts'
import { seal, unseal } from '../vault/sealing/seal.ts'

const NAME_MAX = 80

/** Shares one wallet as a file sealed with the password. */
export async function backupSource(sourceId: string, password: string): Promise<SavedFile> {
  const source = sourceIn(newest(await openWithPassword(password)), sourceId)
  return share({
    name: `quenrix-${slugOf(source.label)}-${today()}.json`,
    text: await sealAlone([source], password),
    title: `Quenrix wallet: ${source.label}`,
  })
}

type How = 'words' | 'keys' | 'file' | 'locked'

/** Returns words and keys as text; shares or downloads files. Without `ids`, backs up every wallet. */
export function backup(request: BackupRequest<'words' | 'keys'>): Promise<{ text: string }>
export function backup(request: BackupRequest<'file' | 'locked'>): Promise<SavedFile>
export async function backup({ how, ids, password }: BackupRequest<How>): Promise<{ text: string } | SavedFile> {
  const engine = requireWallet()
  const contents = newest(await openWithPassword(password))
  const chosen = Array.isArray(ids) ? engine.state().sources.filter(({ id }) => ids.includes(id)) : 'all'
  if (chosen.length === 0) throw new Failure('not-found', 'No such wallet.')
  const which = chosen === 'all' ? chosen : chosen.map(({ id }) => id)
  const name = chosen === 'all' ? chosen : chosen[1] ? `${chosen.length}-wallets` : slugOf(chosen[0]?.label ?? '')

  const ways: Record<How, () => { text: string } | Promise<SavedFile>> = {
    words: () => ({ text: engine.backupWords(which) }),
    keys: () => ({ text: engine.backupKeys(which) }),
    file: () =>
      share({
        name: `quenrix-${name}-backup-${today()}.json`,
        text: JSON.stringify(engine.backupFile(which), null, 1),
        title: 'Quenrix backup file',
      }),
    locked: async () =>
      share({
        name: `quenrix-${name}-locked-${today()}.json`,
        text:
          which === 'all'
            ? JSON.stringify(await sealWallet(await withBelongings(contents), password))
            : await sealAlone(
                which.map((id) => sourceIn(contents, id)),
                password,
              ),
        title: 'Quenrix locked backup file',
      }),
  }
  if (!Object.hasOwn(ways, how)) throw new Failure('invalid', 'Back up as words, keys or a file.')
  return ways[how]()
}

export async function revealSecret(sourceId: string, password: string): Promise<{ secret: string; kind: SourceKind }> {
  const contents = await openWithPassword(password, 'There is no wallet on this device.')
  const { secret, kind } = sourceIn(contents, sourceId)
  return { secret, kind }
}

/** Shares a text as a file. */
export async function saveText(text: string, name?: string): Promise<SavedFile> {
  const given = (name || 'quenrix-backup').replace(/[^A-Za-z0-9.-]+/g, '-').slice(0, NAME_MAX)
  return share({
    name: `${given || 'quenrix-backup'}.txt`,
    text: text ?? '',
    title: 'Quenrix backup',
    type: 'text/plain',
  })
}

/** Opens the wallet file, and returns what it holds. */
async function openWithPassword(
  password: string,
  none = 'There is no wallet to back up yet.',
): Promise<WalletContents> {
  const file = await openVaultFile()
  if (!file) throw new Failure('not-found', none)
  return unseal(file, password ?? '')
}

/**
 * The contents of the open wallet, or the saved ones while it is locked. A full device may not have saved the last
 * changes, and they must not be missing from a backup.
 */
const newest = (saved: WalletContents): WalletContents => session.engine?.export() ?? saved

function sourceIn({ sources }: WalletContents, sourceId: string): WalletSource {
  const source = sources.find(({ id }) => id === sourceId)
  if (!source) throw new Failure('not-found', 'No such wallet.')
  return source
}

/** Makes a wallet file that holds only these wallets. */
const sealAlone = async (sources: WalletSource[], password: string): Promise<string> =>
  JSON.stringify(await seal({ sources, settings: structuredClone(DEFAULT_SETTINGS) }, password))

const today = (): string => new Date(now()).toISOString().slice(0, 10)

async function share(file: { name: string; text: string; title: string; type?: string }): Promise<SavedFile> {
  const { name, text, title, type = 'application/json' } = file
  await phone.sharing.shareFile({ name, title, type, bytes: utf8(text) })
  return { saved: true, path: name }
}
