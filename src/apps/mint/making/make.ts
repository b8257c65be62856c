// Makes a collection at the network: its outline, then each picture, then it goes live.
import { toBase64, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { type Mode, publish, signedPost } from '../collections/collection.ts'
import type { FolderLayer } from './folder.ts'
import type { Size } from './pictures.ts'

const SUPPLY_MAX = 10_000
const UPLOAD_MS = 60_000
const HOUSE_LEAST = 3_000

export interface CollectionForm {
  name: string
  description: string
  supply: string
  price: string
  royalty: string
  mode: Mode
  /** A piece's larger side, in pixels. */
  size: number
}

export const NEW_COLLECTION: CollectionForm = {
  ...{ name: '', description: '', supply: '100', price: '0.001', royalty: '5', mode: 'both', size: 512 },
}

/** What one piece costs, in satoshis. */
export const priceOf = ({ price }: CollectionForm): number =>
  Math.max(0, Math.round((Number.parseFloat(price) || 0) * SATS_PER_BSV))

/** How the network will split it. */
export function splitOf(price: number): { maker: number; house: number } {
  const tenth = Math.ceil(price * 0.1)
  return { maker: Math.max(0, price - tenth), house: Math.max(HOUSE_LEAST, tenth) }
}

function missingIn({ name, supply }: CollectionForm): string | null {
  if (name.trim().length < 2) return 'Give the collection a name.'
  const pieces = Number(supply)
  if (!(Number.isInteger(pieces) && pieces >= 1 && pieces <= SUPPLY_MAX))
    return `Supply is 1 to ${groupDigits(SUPPLY_MAX)}.`
  return null
}

/** Gives the new collection's id. What was made stays at the network as a draft when a later step fails. */
export async function makeCollection(
  form: CollectionForm,
  layers: readonly FolderLayer[],
  { width, height }: Size,
  say: (text: string) => void,
): Promise<string> {
  const missing = missingIn(form)
  if (missing) throw new Failure('invalid', missing)
  say('Making it…')
  const name = form.name.trim()
  const scale = form.size / Math.max(width, height)
  const { id } = await signedPost(
    '/api/collections',
    { p: 'morvik-collection-create', name, supply: Number(form.supply) },
    {
      description: form.description.trim(),
      priceSats: priceOf(form),
      royaltyBps: Math.round((Number.parseFloat(form.royalty) || 0) * 100),
      width: Math.round(width * scale),
      height: Math.round(height * scale),
      mode: form.mode,
      layers: layers.map((layer) => ({
        name: layer.name,
        variants: layer.variants.map((variant) => ({ name: variant.name, weight: variant.weight })),
      })),
    },
  )
  if (!id) throw new Failure('busy', 'The network did not say what it made. Look under Mine before you try again.')

  const pictures = layers.flatMap((layer) => layer.variants.map((variant) => ({ layer: layer.name, ...variant })))
  for (const [at, { layer, name: variant, file }] of pictures.entries()) {
    const bytes = new Uint8Array(await file.arrayBuffer())
    const order = { p: 'morvik-collection-variant', id, layer, variant, sha: toHex(sha256(bytes)) }
    await signedPost(
      `/api/collections/${encodeURIComponent(id)}/variant`,
      order,
      { base64: toBase64(bytes) },
      UPLOAD_MS,
    )
    say(`Uploading ${at + 1} of ${pictures.length}…`)
  }
  say('Publishing…')
  await publish(id)
  return id
}
