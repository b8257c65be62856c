// Derevs are numbered collectibles from Twetch, which the wallet lists as Sigils. The user can choose one as their
// profile picture.
import type { SigilAsset } from '#common/types/wallet.ts'

interface DerevChoice {
  /** The collectible's outpoint. */
  key: string
  /** "<collection>/<number>" */
  nft: string
  pfp: string
  title: string
  src: string | null
}

const HASH = /^[0-9a-f]{64}$/
const PICTURE = /^b:\/\/([0-9a-f]{64})(?:@(\d{1,6}))?$/i

/** Turns the reference to a Derev's picture into the form that profiles use: "b://AB…@07" → "ord://ab…_7". */
export function derevRef(text: string | null | undefined): string | null {
  const [, txid, vout] = PICTURE.exec(text ?? '') ?? []
  if (!txid) return null
  return vout === undefined ? `b://${txid.toLowerCase()}` : `ord://${txid.toLowerCase()}_${Number(vout)}`
}

/** Returns the Derevs that the user can choose as their picture. Lists each number of a collection only once. */
export function derevChoices(sigils: readonly SigilAsset[]): DerevChoice[] {
  const choices = new Map<string, DerevChoice>()
  for (const sigil of sigils) {
    const collection = (sigil.marketCollection ?? (sigil.version === 1 ? sigil.collectionId : '') ?? '').toLowerCase()
    const pfp = derevRef(sigil.imageRef)
    const { number } = sigil
    const nft = `${collection}/${number}`
    if (
      !HASH.test(collection) ||
      number === null ||
      !Number.isInteger(number) ||
      number < 0 ||
      !pfp ||
      choices.has(nft)
    )
      continue
    const title = sigil.name || `${sigil.collectionName || sigil.seriesName || 'Derev'} #${number}`
    choices.set(nft, { key: sigil.outpoint, nft, pfp, title, src: sigil.imageUrls[0] ?? sigil.imageUrl })
  }
  return [...choices.values()]
}
