// Keys of private code repositories, handed from member to member.
import { toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hmacOf, isCompressedKey, openText, type SealingWallet, type SealKey, sealText, tagOf } from './seal.ts'

interface RepositoryEnvelope {
  epoch: number
  to: string
  box: string
}

function repositoryKey(name: string, member: string, repository: string, epoch: number): SealKey {
  if (member !== 'self' && !isCompressedKey(member)) throw new Failure('invalid', "that is not someone's key")
  if (!/^[0-9a-f]{64}$/.test(repository)) throw new Failure('invalid', 'which repository?')
  if (!Number.isInteger(epoch) || epoch < 1 || epoch > 100_000) throw new Failure('invalid', 'which key?')
  return { protocolID: [2, name], keyID: `${repository}#${epoch}`, counterparty: member }
}

/**
 * Seals a repository's keys for one member (a public key, or "self"). `kitOpen` needs the same `epoch` to open them.
 */
export async function kitEnvelope(
  wallet: SealingWallet,
  member: string,
  repository: string,
  epoch: number,
  keys: string,
): Promise<{ to: string; box: string }> {
  const key = repositoryKey('kit key', member, repository, epoch)
  const box = await sealText(wallet, key, keys, 12_000, 'too many keys for one envelope')
  return { to: await tagOf(wallet, key, 'kit key'), box }
}

/** The keys in this wallet's envelope; null if there is no envelope for this wallet, or if it does not open. */
export async function kitOpen(
  wallet: SealingWallet,
  sender: string,
  repository: string,
  epoch: number,
  envelopes: readonly RepositoryEnvelope[],
): Promise<string | null> {
  const key = repositoryKey('kit key', sender, repository, epoch)
  const own = await tagOf(wallet, key, 'kit key')
  const envelope = envelopes.find(({ epoch: of, to, box }) => of === epoch && to === own && typeof box === 'string')
  return envelope ? openText(wallet, key, envelope.box).catch(() => null) : null
}

/**
 * 32 secret bytes, Base64, from which a repository's access tokens are made. Polls call this, too, with the poll's
 * txid, and make the salt of a sealed vote from the bytes.
 */
export const kitTokenSeed = async (wallet: SealingWallet, repository: string, epoch: number): Promise<string> => {
  const seed = await hmacOf(wallet, repositoryKey('kit token', 'self', repository, epoch), 'kit token')
  return toBase64(seed.subarray(0, 32))
}
