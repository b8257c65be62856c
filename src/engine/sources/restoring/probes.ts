// Finds out which apps used a recovery phrase before. Each app has its own identity and deposit addresses, and the
// chain knows whether those were used.

import { wasUsed } from '#chain/explorer/history.ts'
import { told } from '#chain/explorer/rows.ts'
import { addressOf } from '#chain/keys/address.ts'
import { prepareSeed } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { keyMaterial, privateKeyForPath } from '#chain/keys/key-material.ts'
import { depositPaths, IDENTITY_KEY_PATH, IDENTITY_PATH, YOURS_IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import type { MasterWallet } from '../../master-wallet.ts'

interface PhraseUse {
  identityAddress: string
  used: boolean
  /** The chain did not say, so `used` may be wrong. */
  unanswered?: true
}

/** Whether this app used the phrase. If the chain does not answer, `used` is false and `unanswered` is set. */
export const probeQuenrixPhrase = (wallet: MasterWallet, phrase: string, passphrase = ''): Promise<PhraseUse> =>
  probe(wallet, phrase, passphrase, IDENTITY_PATH, depositPaths(1))

/** Whether the Yours wallet used the phrase. */
export const probeYoursPhrase = (wallet: MasterWallet, phrase: string, passphrase = ''): Promise<PhraseUse> =>
  probe(wallet, phrase, passphrase, YOURS_IDENTITY_PATH, depositPaths())

async function probe(
  wallet: MasterWallet,
  phrase: string,
  passphrase: string,
  identityPath: string,
  deposits: readonly string[],
): Promise<PhraseUse> {
  const addresses = await identityAddresses(phrase, passphrase, identityPath, deposits)
  const [identityAddress = ''] = addresses
  if (isIdentityHere(wallet, identityAddress)) return { identityAddress, used: true }
  const used = await anyHistory(wallet, addresses).catch(() => null)
  return { identityAddress, used: used === true, ...(used === null && { unanswered: true }) }
}

interface YoursInside extends PhraseUse {
  /** Whether this Yours identity is already a wallet here. */
  already: boolean
}

/**
 * Whether the Yours wallet used the phrase of this wallet as well. Returns null where that makes no sense: for a wallet
 * without a phrase, or one that came from Yours.
 */
export async function probeYoursIn(wallet: MasterWallet, sourceId: string): Promise<YoursInside | null> {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (source?.kind !== 'mnemonic' || source.origin === 'yours') return null
  if (source.identityWif || source.identityPath === YOURS_IDENTITY_PATH) return null
  const addresses = await identityAddresses(source.secret, source.passphrase, YOURS_IDENTITY_PATH, depositPaths())
  const [identityAddress = ''] = addresses
  if (identityAddress === wallet.identityAddressOf(sourceId)) return null
  if (isIdentityHere(wallet, identityAddress)) return { identityAddress, used: false, already: true }
  const used = await anyHistory(wallet, addresses).catch(() => null)
  const answer = { identityAddress, used: used === true, already: false }
  return used === null ? { ...answer, unanswered: true } : answer
}

/** The address of a phrase's identity key at a path, and the deposit addresses below it. */
async function identityAddresses(
  phrase: string,
  passphrase: string | undefined,
  identityPath: string,
  deposits: readonly string[],
): Promise<string[]> {
  await prepareSeed(phrase, passphrase)
  const material = keyMaterial(phrase, 'mnemonic', passphrase, { identityPath })
  return [IDENTITY_KEY_PATH, ...deposits].map((path) => addressOf(publicKeyOf(privateKeyForPath(material, path))))
}

const isIdentityHere = (wallet: MasterWallet, address: string): boolean =>
  wallet.sources.some(({ id }) => wallet.identityAddressOf(id) === address)

/** Whether a transaction ever touched one of the addresses. Throws if the chain can't say. */
async function anyHistory(wallet: MasterWallet, addresses: readonly string[]): Promise<boolean> {
  const rows = await wallet.woc.history(addresses, 'now')
  if (rows.some(wasUsed)) return true
  // It is a no only if every address was answered for.
  const unread = rows.map(told).find(Boolean)
  if (unread) throw unread
  return false
}

/** The addresses that the chain says were never used. Leaves out those for which it gave no answer. */
export async function neverUsed({ woc }: MasterWallet, addresses: readonly string[]): Promise<Set<string>> {
  if (addresses.length === 0) return new Set()
  const rows = await woc.history(addresses, 'now').catch(() => [])
  return new Set(rows.filter((row) => !row.error && !wasUsed(row)).map(({ address }) => address))
}
