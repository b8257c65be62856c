/*
 * Turns a parsed Sigil script and the output that holds it into the flat record the wallet shows.
 * The metadata can hold values of any type, so each field is checked on its way in, and one of the
 * wrong type becomes null or an empty list instead of an error. Issuer and series are not read as
 * such but worked out, from the issuer's key and from the name.
 */
import { pick, printed } from '#common/json.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { keptList, keptText } from '../content/kept-text.ts'
import { pictureUrls } from '../twetch/pictures.ts'
import type { SigilScript } from './script.ts'

/**
 * Keys must be lower case, since the lookup lowers what it is given. A version-1 Sigil carries a
 * 40-digit hash as its issuer, so it matches none of these 66-digit keys.
 */
const ISSUERS: Readonly<Record<string, string>> = {
  '022cde271100c7164068931b5d62b38e13d92d1d7e1d354426b86c328a71952b29': 'Twetch',
  '03cb4218aa47f916a6de98a093e536fda6060fbefc48a252f2eb115d09ba99cc4e': 'Sigil (Locks, Muties, Comfy)',
  '022a68d38ca41dbcfedadf74012a3a71132313e96f4d1064aad57d4958e5b82881': 'Twetch',
  '0204df556120f44ff0b041ea427d75ba6183ef664bcca810726e148ed89881bad2': 'Twetch',
}

/** The name of a Sigil's issuer; null for an issuer that is not in the list above. */
export const sigilIssuerLabel = (issuer: string): string | null => ISSUERS[issuer.toLowerCase()] ?? null

/** The name without its number: "Taco #12" → "Taco". null if nothing else is left. */
export const seriesNameOf = (name: string): string | null => name.replace(/(?<!\s)\s*#\d+\s*$/, '') || null

const text = (value: unknown): string | null => (typeof value === 'string' ? keptText(value) : null)
/**
 * Takes numbers only: 12 stays 12, but the text "12" becomes null.
 */
const number = (value: unknown): number | null => (typeof value === 'number' ? value : null)

/** The output that holds a Sigil. */
type SigilOutput = Pick<SigilAsset, 'outpoint' | 'txid' | 'vout' | 'address' | 'sourceId' | 'satoshis' | 'height'>

/** A held Sigil as the wallet shows it. */
export function toSigilAsset(
  output: SigilOutput,
  { metadata, issuer, version, transferable }: SigilScript,
): SigilAsset {
  const { outpoint, txid, vout, address, sourceId, satoshis, height } = output
  // Some Sigils have a title and no name; the title then stands in, for the series name as well.
  const name = text(metadata.name) ?? text(metadata.title)
  const imageRef = text(metadata.image)
  const imageUrls = pictureUrls(imageRef ?? '')
  // A glTF model is preferred, and the GLB one is used only if there is no text for the first.
  const modelUrls = pictureUrls(text(metadata.gltfModel) ?? text(metadata.glbModel) ?? '')
  // Anything but an array counts as no attributes, so the mapping below can't fail on it.
  const attributes: unknown[] = Array.isArray(metadata.attributes) ? metadata.attributes : []
  return {
    outpoint,
    txid,
    vout,
    address,
    sourceId,
    satoshis,
    height,
    version,
    transferable,
    name,
    seriesName: name && seriesNameOf(name),
    number: number(metadata.number),
    series: number(metadata.series),
    description: text(metadata.description),
    issuerPubKey: issuer,
    issuer: sigilIssuerLabel(issuer),
    imageRef,
    imageUrl: imageUrls[0] ?? null,
    imageUrls,
    modelUrl: modelUrls[0] ?? null,
    modelUrls,
    attributes: keptList(
      attributes.map((one) => ({
        name: printed(pick(one, 'trait_type')),
        value: printed(pick(one, 'value')),
      })),
    ),
  }
}
