// Files as proof: either put on chain by the user's wallet, or only named by their fingerprint.

import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { Failure } from '#common/errors.ts'
import { hashOfFile, oncePerFile } from '#people/pictures/once-per-file.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { readSharedPicture } from '#people/pictures/shrink.ts'
import type { Proof } from '#people/zez.ts'

export const PROOFS_MAX = 6
const MB = 1_048_576
const MOST_MB = 50
const NAME_MAX = 80

/**
 * Returns a file's size in megabytes, and about how many satoshis it costs to put the file on chain. Throws if the file
 * can't be a proof there.
 */
export async function quoteFile({ type, size }: Pick<File, 'type' | 'size'>): Promise<{ mb: string; fee: number }> {
  if (!/^(video|image)\//.test(type)) throw new Failure('invalid', 'A video or a picture.')
  if (size > MOST_MB * MB) throw new Failure('invalid', `Up to ${MOST_MB} MB.`)
  // The fee shown must not be lower than what the wallet pays in the end.
  return { mb: (size / MB).toFixed(1), fee: Math.max(Math.ceil((size / 1000) * 50) + 200, await readOwnFee(size)) }
}

const inscribe = oncePerFile('proof', async (file: File, name: string) => {
  const { id: collectionId, name: collection } =
    NETWORK_COLLECTIONS[file.type.startsWith('video/') ? 'videos' : 'images']
  const { base64, type } = await readSharedPicture(file)
  const { outpoint } = await window.quenrix.wallet.inscribe({
    bytesBase64: base64,
    contentType: type,
    map: makeCollectionItemMeta({ app: 'declare', type: 'ord', name, collectionId, collection }),
  })
  return outpoint
})

/** Puts a file on chain. Whoever adds the same file again within a day does not pay again. */
export async function fileProof(file: File): Promise<Proof> {
  const name = file.name.slice(0, NAME_MAX)
  return { kind: 'file', ref: await inscribe(file, name || 'proof'), type: file.type, name }
}

/** Names a file by its fingerprint; the file itself stays on the device. */
export const fingerprint = async (file: File): Promise<Proof> => ({
  kind: 'fingerprint',
  sha256: await hashOfFile(file),
  name: file.name.slice(0, NAME_MAX),
})

export const isSameFile = async (file: File, sha256: string): Promise<boolean> =>
  (await hashOfFile(file)) === sha256.toLowerCase()
