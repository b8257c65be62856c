import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { derivePath, type HdKey } from './bip32.ts'
import { loadMnemonic } from './bip39.ts'
import { childOfKey } from './brc42.ts'
import { BRC29_PROTOCOL, decodeBrc29Path, decodeBrc42Path, IDENTITY_KEY_PATH, IDENTITY_PATH } from './key-paths.ts'
import { loadWif, splitWifs } from './wif.ts'

/** The keys of one wallet while it is unlocked; never saved. */
export interface KeyMaterial {
  /** The root of a recovery phrase. */
  root?: HdKey
  /** Imported private keys, in the order in which key paths number them. */
  singles?: Bytes[]
  /** The first of `singles`. */
  single?: Bytes
  identity?: Bytes
}

/** A wallet's identity key, as a path or as the key itself, and private keys that do not come from its phrase. */
export interface KeyMaterialOptions {
  identityPath?: string
  identityWif?: string
  extraWifs?: readonly string[]
}

/** Makes a wallet's keys from its phrase or its private keys. */
export function keyMaterial(
  secret: string,
  kind: 'mnemonic' | 'wif',
  passphrase = '',
  options: KeyMaterialOptions = {},
): KeyMaterial {
  const material = kind === 'mnemonic' ? ofPhrase(secret, passphrase, options) : ofKeys(secret)
  const identity = options.identityWif
    ? loadWif(options.identityWif)
    : material.root
      ? derivePath(material.root, options.identityPath || IDENTITY_PATH)
      : material.single
  return identity ? { ...material, identity } : material
}

function ofPhrase(phrase: string, passphrase: string, { extraWifs = [] }: KeyMaterialOptions): KeyMaterial {
  const root = loadMnemonic(phrase, passphrase)
  return extraWifs.length > 0 ? { root, ...withSingles(extraWifs) } : { root }
}

function ofKeys(secret: string): KeyMaterial {
  const words = splitWifs(secret)
  return withSingles(words.length > 0 ? words : [secret])
}

function withSingles(wifs: readonly string[]): KeyMaterial {
  const singles = wifs.map(loadWif)
  const [single] = singles
  return single ? { singles, single } : { singles }
}

/** The private key that a key path names; throws if the wallet has no such key. */
export function privateKeyForPath(material: KeyMaterial, path: string): Bytes {
  if (path === IDENTITY_KEY_PATH) {
    if (!material.identity) throw new Failure('not-found', 'This wallet has no identity key.')
    return material.identity
  }

  const derived = decodeBrc42Path(path)
  if (derived) return childOfKey(identityOf(material), derived.protocolID, derived.keyID, derived.counterparty)

  const received = decodeBrc29Path(path)
  if (received)
    return childOfKey(identityOf(material), BRC29_PROTOCOL, `${received.prefix} ${received.suffix}`, received.sender)

  const single = /^wif(?:-u)?(?::(\d+))?$/.exec(path)
  if (single) {
    const position = Number(single[1] ?? 0)
    const key = (material.singles ?? (material.single ? [material.single] : []))[position]
    if (!key) throw new Failure('not-found', `This source has no imported private key at position ${position}.`)
    return key
  }

  if (!material.root) throw new Failure('not-found', 'This source has no recovery phrase.')
  return derivePath(material.root, path)
}

function identityOf(material: KeyMaterial): Bytes {
  if (!material.identity)
    throw new Failure('not-found', 'This wallet has no identity key, so it cannot hold derived keys.')
  return material.identity
}
