// Adds wallets that come from a file: another wallet file, or a backup.
import { BACKUP_LIMITS } from '#chain/backup/backup-file.ts'
import { keyRows, keysFromBook } from '#chain/discovery/address-book.ts'
import { hashOfAddress } from '#chain/keys/address.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import { splitWifs } from '#chain/keys/wif.ts'
import { sameBytes } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { newId } from '#common/random.ts'
import { count, flag, maybe, readAs, record, type Shape, text } from '#common/shape.ts'
import type { KeyEntry, SourceKind, SourceOrigin, TwetchNotes, WalletSource } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { isApart } from '../apart.ts'
import { joinKeys, makeMaterial } from '../keys.ts'
import { usualEntries } from './private-keys.ts'

/** A wallet about to be added, with its keys; `material` is null for one that only watches. */
export interface Newcomer {
  source: WalletSource
  material: KeyMaterial | null
}

/**
 * Adds the wallets of another wallet file. If a wallet has keys, leaves out addresses that they don't make: a stranger
 * may have put those into the file.
 */
export async function addSourcesFrom(wallet: MasterWallet, list: readonly unknown[]): Promise<WalletSource[]> {
  const ids = new Set(wallet.sources.map(({ id }) => id))
  const newcomers: Newcomer[] = []
  for (const entry of list) {
    const source = readSource(entry, ids)
    if (!source) continue
    ids.add(source.id)
    const material = makeMaterial(source)
    if (material) source.keys = await provedKeys(source, material)
    newcomers.push({ source, material })
  }
  return takeIn(wallet, newcomers, 'That file holds no wallet.')
}

const KINDS: readonly unknown[] = ['mnemonic', 'wif', 'watch'] satisfies SourceKind[]

const textsIn = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((one): one is string => typeof one === 'string') : []

const isKeyEntry = (value: unknown): value is KeyEntry =>
  ['address', 'path', 'templateId'].every((field) => typeof pick(value, field) === 'string')

const ORIGINS: readonly unknown[] = ['quenrix', 'yours', 'tripcode', 'twetch', 'other'] satisfies SourceOrigin[]

/** Keeps null as it is. Any other value that does not fit counts as missing. */
const noneOr =
  <Value>(shape: Shape<Value>): Shape<Value | null | undefined> =>
  (value) =>
    value === null ? null : maybe(shape)(value)
const Twetch: Shape<TwetchNotes> = record({
  userId: noneOr(count),
  name: noneOr(text),
  icon: noneOr(text),
  nftAddress: noneOr(text),
  nftPath: noneOr(text),
  derived: maybe(flag),
  nftSeen: maybe(flag),
  checkedAt: maybe(count),
  confirmedAt: maybe(count),
  confirmedUserId: maybe(count),
})

/**
 * Reads a wallet from an entry of a file, and gives it a new id if its own is taken. Returns null if the entry is not a
 * wallet. The file may come from a stranger, so only known fields with values of the right type are taken.
 */
function readSource(entry: unknown, taken: ReadonlySet<string>): WalletSource | null {
  if (!KINDS.includes(pick(entry, 'kind')) || typeof pick(entry, 'secret') !== 'string') return null
  const { kind, secret, origin, keepApart, walkAll } = entry as WalletSource
  const [given, label, keys] = ['id', 'label', 'keys'].map((field) => pick(entry, field))
  const id = typeof given === 'string' && given && !taken.has(given) ? given : newId()
  const hasKeys = kind !== 'watch'
  const extraWifs = textsIn(pick(entry, 'extraWifs'))
  const twetch = readAs(Twetch, pick(entry, 'twetch'))
  return {
    id,
    kind,
    secret,
    ...(ORIGINS.includes(origin) && { origin }),
    // A value that is not text would keep the user from ever writing a backup file.
    ...Object.fromEntries(
      (['passphrase', 'identityPath', 'identityWif'] as const).flatMap((name) => {
        const value = pick(entry, name)
        return hasKeys && typeof value === 'string' ? [[name, value]] : []
      }),
    ),
    ...(hasKeys && extraWifs.length > 0 && { extraWifs }),
    ...(keepApart === true && { keepApart }),
    ...(walkAll === true && { walkAll }),
    ...(twetch && { twetch }),
    createdAt: Number(pick(entry, 'createdAt')) || now(),
    role: hasKeys && pick(entry, 'role') === 'native' ? 'native' : 'imported',
    label: (typeof label === 'string' && label.slice(0, BACKUP_LIMITS.label)) || 'Restored wallet',
    activeTemplates: textsIn(pick(entry, 'activeTemplates')),
    keys: (Array.isArray(keys) ? keys.filter(isKeyEntry) : []).map(({ address, path, templateId, compressed }) => ({
      address,
      path,
      templateId,
      sourceId: id,
      ...(compressed === false && { compressed }),
    })),
  }
}

async function provedKeys({ id, kind, secret, keys }: WalletSource, material: KeyMaterial): Promise<KeyEntry[]> {
  const proved = await keysFromBook(material, id, { keys: keyRows(keys) })
  return proved.keys.length === 0 && kind === 'wif' ? usualEntries(splitWifs(secret), id) : proved.keys
}

/**
 * Adds wallets from a file, all or none. If a wallet is here already, it gets the keys that only the file knows: no
 * search of the chain finds the keys of received payments. Returns the wallets that are new or have got more keys.
 * `nothing` is the error message for a file without wallets.
 */
export function takeIn(wallet: MasterWallet, newcomers: readonly Newcomer[], nothing: string): WalletSource[] {
  ensureOpen(wallet)
  if (newcomers.length === 0) throw new Failure('invalid', nothing)
  const here: Newcomer[] = wallet.sources.map((source) => ({
    source,
    material: wallet.material.get(source.id) ?? null,
  }))
  const changed = new Set<WalletSource>()
  for (const newcomer of newcomers) {
    const same = here.find(({ material }) => material && newcomer.material && makesAllOf(material, newcomer.material))
    if (same) {
      if (learn(same.source, newcomer.source)) changed.add(same.source)
      continue
    }
    const source = fitted(
      newcomer.source,
      here.map((one) => one.source),
    )
    if (!source) continue
    here.push({ ...newcomer, source })
    changed.add(source)
  }
  if (changed.size === 0) throw new Failure('invalid', 'Every wallet in that file is here already.')

  const added = here.slice(wallet.sources.length)
  for (const { source, material } of added) if (material) wallet.material.set(source.id, material)
  wallet.contents.sources = [...wallet.sources, ...added.map(({ source }) => source)]
  wallet.invalidateKeys()
  wallet.ensureIdentityKeys()
  // One of these wallets may have been paying when the app ended.
  wallet.restoreCutShort()
  wallet.snapshot()
  return [...changed]
}

/** Whether this wallet makes all keys of the other one. Two identities of the same phrase are two wallets. */
function makesAllOf(here: KeyMaterial, other: KeyMaterial): boolean {
  const same = (a?: Uint8Array, b?: Uint8Array) => (a && b ? sameBytes(a, b) : a === b)
  return (
    same(here.root?.key, other.root?.key) &&
    same(here.identity, other.identity) &&
    (other.singles ?? []).every((key, place) => same(here.singles?.[place], key))
  )
}

/**
 * Adds the keys that only another copy of the wallet knows, and that copy's templates. If no key is new, changes
 * nothing and returns false.
 */
function learn(source: WalletSource, other: WalletSource): boolean {
  const keys = joinKeys(
    source.keys,
    other.keys.map((key) => ({ ...key, sourceId: source.id })),
  )
  const templates = [...new Set([...source.activeTemplates, ...other.activeTemplates])]
  const grew = keys.length > new Set(source.keys.map(({ address }) => address)).size
  if (!grew) return false
  source.keys = keys
  source.activeTemplates = templates
  return true
}

/** Changes a new wallet where it would clash with those already here. Returns null if it adds nothing. */
function fitted(source: WalletSource, here: readonly WalletSource[]): WalletSource | null {
  if (source.kind === 'watch') {
    const held = new Set(here.flatMap(({ keys }) => keys.map(({ address }) => address)))
    const keys = source.keys.filter(({ address }) => !held.has(address) && hashOfAddress(address))
    return keys.length > 0 ? { ...source, keys } : null
  }
  if (!isApart(source) || !here.some(isApart)) return source
  // Screens show only one posting pocket: the money of a second one would be out of sight.
  const { keepApart: _, ...ordinary } = source
  return { ...ordinary, role: 'imported' }
}
