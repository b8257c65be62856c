// Makes a collection at the network: first its outline, then each picture; then it goes live.
import { toBase64, toHex } from '#common/bytes.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountIn, BSV, PERCENT, tokens, whyNot } from '#common/texts/typed-amount.ts'
import { bareBytes } from '#people/pictures/shrink.ts'
import { type Mode, postSigned, publish, readCollection } from '../collections/collection.ts'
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
  name: '',
  description: '',
  supply: '100',
  price: '0.001',
  royalty: '5',
  mode: 'both',
  size: 512,
}

/** The price that the maker typed, in satoshis. */
export const priceOf = ({ price }: CollectionForm): number => Number(amountIn(price, BSV))

export const PIECES = tokens('pieces', 0)
const ROYALTY_MOST = 2000

/**
 * Returns what the maker and the house (the network) get for each piece, in satoshis. The house gets a tenth, but at
 * least 3,000 satoshis, so a cheap piece costs more than the maker typed.
 */
export function splitOf(price: number): { maker: number; house: number } {
  const tenth = Math.ceil(price * 0.1)
  return { maker: Math.max(0, price - tenth), house: Math.max(HOUSE_LEAST, tenth) }
}

function missingIn({ name, supply, price, royalty }: CollectionForm): string | null {
  if (name.trim().length < 2) return 'Give the collection a name.'
  const pieces = amountIn(supply, PIECES)
  if (pieces < 1n || pieces > SUPPLY_MAX) return `Supply is 1 to ${groupDigits(SUPPLY_MAX)}.`
  const why = whyNot(price, BSV) ?? whyNot(royalty, PERCENT)
  return why ?? (amountIn(royalty, PERCENT) > ROYALTY_MOST ? 'A royalty can be 20% at most.' : null)
}

/** A collection that is not live yet, and how much of it the network has. */
interface Begun {
  /** Who made the collection and with which settings, as JSON. */
  outline: string
  id: string
  /** How many of the collection's pictures the network has. */
  uploaded: number
}

/**
 * Unfinished collections by their layers, so that another press can finish the same collection. If the form has
 * changed, that press makes a new one.
 */
const begun = new WeakMap<readonly FolderLayer[], Begun>()

/** Makes a collection and publishes it; returns its id. If that fails half-way, the network keeps a draft. */
export async function makeCollection(
  form: CollectionForm,
  layers: readonly FolderLayer[],
  size: Size,
  say: (text: string) => void,
): Promise<string> {
  const missing = missingIn(form)
  if (missing) throw new Failure('invalid', missing)
  say('Making it…')
  const made = await outlined(form, layers, size)
  begun.set(layers, made)
  try {
    await upload(made, layers, say)
    say('Publishing…')
    await publish(made.id).catch(async (error) => {
      // Publishing fails if an earlier try has worked and only its answer was lost.
      if ((await readCollection(made.id)).collection.status !== 'live') throw error
    })
  } catch (error) {
    // The collection may have been deleted in the meantime, so start again next time.
    if (codeOf(error) === 'refused') begun.delete(layers)
    throw error
  }
  begun.delete(layers)
  return made.id
}

async function outlined(form: CollectionForm, layers: readonly FolderLayer[], { width, height }: Size): Promise<Begun> {
  const scale = form.size / Math.max(width, height)
  const order = { p: 'morvik-collection-create', name: form.name.trim(), supply: Number(amountIn(form.supply, PIECES)) }
  const beside = {
    description: form.description.trim(),
    priceSats: priceOf(form),
    royaltyBps: Number(amountIn(form.royalty, PERCENT)),
    width: Math.round(width * scale),
    height: Math.round(height * scale),
    mode: form.mode,
    layers: layers.map((layer) => ({
      name: layer.name,
      variants: layer.variants.map((variant) => ({ name: variant.name, weight: variant.weight })),
    })),
  }
  const { address } = await window.quenrix.wallet.identityAddress()
  const outline = JSON.stringify([address, order, beside])
  const before = begun.get(layers)
  if (before?.outline === outline) return before
  const { id } = await postSigned('/api/collections', order, beside)
  if (!id) throw new Failure('busy', 'The network did not say what it made. Look under Mine before you try again.')
  return { outline, id, uploaded: 0 }
}

async function upload(made: Begun, layers: readonly FolderLayer[], say: (text: string) => void): Promise<void> {
  const { id } = made
  const pictures = layers.flatMap((layer) => layer.variants.map((variant) => ({ layer: layer.name, ...variant })))
  for (const { layer, name: variant, file } of pictures.slice(made.uploaded)) {
    const bytes = await bareBytes(file)
    const order = { p: 'morvik-collection-variant', id, layer, variant, sha: toHex(sha256(bytes)) }
    await postSigned(
      `/api/collections/${encodeURIComponent(id)}/variant`,
      order,
      { base64: toBase64(bytes) },
      UPLOAD_MS,
    )
    made.uploaded++
    say(`Uploading ${made.uploaded} of ${pictures.length}…`)
  }
}
