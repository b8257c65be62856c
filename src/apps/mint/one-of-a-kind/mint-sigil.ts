// Puts a cover and a playable page on chain, then the Sigil: a token that names both.
import { sigilV1ScriptHex } from '#chain/scripts/sigil-token.ts'
import { utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure, txidOfBefore } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { count, type Read, readAs, record, text } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { payOnce } from '#people/paying/pay-once.ts'
import { hashOfFile, isLost } from '#people/pictures/once-per-file.ts'
import { readBareFile } from '#people/pictures/shrink.ts'
import { checkStillInFront } from '#people/signer.ts'

const FILE_MAX = 4_000_000
const COLLECTION = 'TOLV God Tier'
const SERIES = 'God Tier'
const DESCRIPTION_MAX = 500
const TOKEN_SATS = 2_180
/**
 * How long an unfinished mint is kept. Nobody finishes one later than that, and its notes take up room on the device.
 */
const GIVEN_UP_AFTER_S = 30 * 86_400

export interface SigilForm {
  html: File | null
  cover: File | null
  /** The fields of the chosen JSON file. */
  json: Readonly<Record<string, unknown>>
  name: string
  collection: string
  series: string
}

export const NEW_SIGIL: SigilForm = {
  html: null,
  cover: null,
  json: {},
  name: '',
  collection: COLLECTION,
  series: SERIES,
}

/** The parts of a Sigil that are on chain so far, as outpoints, and its JSON as text. */
export interface SigilMade {
  cover?: string
  html?: string
  json?: string
  token?: string
}

/** JSON in which everything beyond ASCII is escaped, so that all programs read the same text. */
const plainJson = (value: object): string =>
  JSON.stringify(value).replace(
    /[\u0080-\uffff]/g,
    (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

const Inscribed = record({
  /** The identity, the file's hash and its labels, as JSON. */
  wish: text,
  outpoint: text,
  /** Unix seconds. */
  at: count,
})
type Inscribed = Read<typeof Inscribed>

/**
 * What unfinished mints have put on chain. The next try goes on from there and pays for nothing twice, even if the
 * files are chosen again.
 */
const begun = storedList(
  'quenrix.paid.sigils.v1',
  (value): value is Inscribed => {
    const read = readAs(Inscribed, value)
    return read !== null && unixNow() - read.at < GIVEN_UP_AFTER_S
  },
  writeNote,
)

async function inscribe(
  address: string,
  file: File,
  contentType: string,
  map: Record<string, string>,
): Promise<Inscribed> {
  const wish = JSON.stringify([address, await hashOfFile(file), map])
  const known = () => begun.all().find((one) => one.wish === wish)
  const before = known()
  if (before && !(await isLost(before.outpoint))) return before
  begun.drop((one) => one === before)
  const { base64: bytesBase64 } = await readBareFile(file)
  await checkStillInFront(address, 'no more was minted')
  const { outpoint } = await window.quenrix.wallet.inscribe({ bytesBase64, contentType, map }).catch((error) => {
    const txid = txidOfBefore(error)
    if (txid) return { outpoint: `${txid}_0` }
    throw error
  })
  // Another press may have noted the same file by now. Both have to use that entry: its time goes into the token, and
  // they must make the same token.
  const again = known()
  if (again) return again
  const inscribed = { wish, outpoint, at: unixNow() }
  begun.add(inscribed)
  return inscribed
}

/**
 * Mints a Sigil, and calls `made` with each part as soon as it is there. What went on chain stays there even if a later
 * step fails.
 */
export async function mintSigil(
  form: SigilForm,
  made: (parts: SigilMade) => void,
  log: (line: string) => void,
): Promise<void> {
  const { html, cover, json } = form
  const name = form.name.trim()
  if (!html || !cover) throw new Failure('invalid', 'Choose the HTML and the cover first.')
  if (!name) throw new Failure('invalid', 'Give it a name.')
  if (html.size > FILE_MAX || cover.size > FILE_MAX) throw new Failure('invalid', 'Each file must be under 4 MB.')
  const collection = form.collection.trim() || COLLECTION
  const series = form.series.trim() || SERIES
  const map = { app: 'morvik', type: 'ord', collectionId: collection, collection, series, gorplet: 'true' }

  const { address } = await window.quenrix.wallet.identityAddress()
  log('1. Putting the cover on chain (image/png)…')
  const picture = await inscribe(address, cover, cover.type || 'image/png', {
    ...map,
    name: `${name} (cover)`,
    subType: 'cover',
  })
  const coverAt = picture.outpoint
  made({ cover: coverAt })
  log(`   cover: ${coverAt}`)

  log('2. Putting the HTML on chain (text/html)…')
  const { description, attributes } = json
  const page = await inscribe(address, html, 'text/html', {
    ...map,
    name,
    subType: 'collectionItem',
    image: coverAt,
    ...(typeof description === 'string' && { description: description.slice(0, DESCRIPTION_MAX) }),
    ...(Array.isArray(attributes) && { traits: JSON.stringify(attributes) }),
  })
  const htmlAt = page.outpoint
  made({ html: htmlAt })
  log(`   html: ${htmlAt}`)

  const shown = { ...json, name, image: coverAt, animation_url: htmlAt }
  made({ json: JSON.stringify(shown, null, 2) })
  log('3. The JSON now names both addresses.')

  log('4. Minting the Sigil token…')
  const metadata = plainJson({ ...shown, collection, series, gorplet: true, minted: page.at })
  const lockingScriptHex = sigilV1ScriptHex(hash160(utf8(collection)), address, metadata)
  await checkStillInFront(address, 'no more was minted')
  const { txid } = await payOnce({
    to: address,
    satoshis: 1,
    extraOutputs: [{ lockingScriptHex, satoshis: TOKEN_SATS }],
  })
  begun.drop(({ wish }) => wish === picture.wish || wish === page.wish)
  made({ token: `${txid}_1` })
  log(`   Sigil token: ${txid}_1`)
  log('Done. Open the HTML from the chain below: the game should play.')
}
