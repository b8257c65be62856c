// Turns a collectible into a 3D card or coin: draws its sides and builds the model. The latest models are kept, and all
// screens share them.
import { hashUtf16 } from '#common/seeded.ts'
import { loadCardPicture } from '../cards/card-picture.ts'
import { drawCardBack } from '../cards/draw-back.ts'
import { drawCardFace } from '../cards/draw-face.ts'
import type { CardFace, Picture } from '../cards/face.ts'
import { loadCardFonts } from '../cards/fonts.ts'
import { withStops } from '../cards/steps.ts'
import { snapshotPage } from '../pictures/snapshot.ts'
import { blobUrl, newSurface } from '../pictures/surface.ts'
import { builtModel, keepBuilt } from './built-cards.ts'
import { buildCardModel, CARD_HEIGHT, CARD_WIDTH } from './card-model.ts'
import { buildCoinModel } from './coin-model.ts'

const JPEG_QUALITY = 0.92
const COIN_SIDE = 1024
/** The longest side of a card's front, in pixels. Phones can't show larger pictures on a 3D model. */
const LONGEST_SIDE = 4096

/** The logo on the back of a card: SVG rectangles, and the view box for them. */
interface Mark {
  svg: string
  viewBox: string
}

export const faceHash = (text: string): string => `${hashUtf16(text).toString(36)}:${text.length}`

const keyOf = (face: CardFace, { svg, viewBox }: Mark): string =>
  JSON.stringify([
    face.imageUrl,
    face.name,
    face.collection,
    face.subtitle,
    face.caption,
    face.attributes,
    face.artifact,
    face.coin,
    face.holo,
    face.html,
    faceHash(svg),
    viewBox,
  ])

/**
 * Returns the address of the card's 3D model. Don't release this address: other screens may use the same model, and
 * `keepBuilt` releases it later.
 */
export async function buildCard(face: CardFace, mark: Mark, signal: AbortSignal): Promise<string> {
  const key = keyOf(face, mark)
  const known = builtModel(key)
  if (known) return known
  const parts: string[] = []
  try {
    const [picture] = await Promise.all([pictureOf(face), loadCardFonts()])
    const model = await build(face, picture, mark, { parts, signal })
    keepBuilt(key, { model, parts, isWhole: picture !== null || !face.imageUrl })
    return model
  } catch (error) {
    parts.forEach(URL.revokeObjectURL)
    throw error
  }
}

async function build(
  face: CardFace,
  picture: Picture | null,
  mark: Mark,
  { parts, signal }: { parts: string[]; signal: AbortSignal },
): Promise<string> {
  signal.throwIfAborted()
  const coin = face.coin ? picture : null
  const size = face.artifact && picture && !coin ? sizeOf(picture) : { width: CARD_WIDTH, height: CARD_HEIGHT }
  const hasOwnShape = Math.abs(size.width / size.height - CARD_WIDTH / CARD_HEIGHT) > 0.01
  const front = coin ? coinFace(coin) : frontOf(face, picture)
  const back = await drawCardBack(mark.svg, mark.viewBox, hasOwnShape ? size : undefined)
  signal.throwIfAborted()
  const [frontImage, backImage] = await Promise.all([canvasJpegUrl(front, parts), canvasJpegUrl(back, parts)])
  signal.throwIfAborted()
  return coin
    ? buildCoinModel({ faceImage: frontImage, backImage })
    : buildCardModel({ frontImage, backImage, ...size, foil: face.holo })
}

async function pictureOf({ imageUrl, html }: CardFace): Promise<Picture | null> {
  const picture = imageUrl ? await loadCardPicture(imageUrl) : null
  return !picture && imageUrl && html ? snapshotPage(imageUrl) : picture
}

/**
 * Returns the size of a card that has the shape of its picture. Its longer side is as long as that of a usual card. If
 * the picture has no size, returns the usual one.
 */
function sizeOf({ naturalWidth, naturalHeight }: Pick<Picture, 'naturalWidth' | 'naturalHeight'>) {
  const aspect = naturalWidth / naturalHeight
  if (!(aspect > 0 && Number.isFinite(aspect))) return { width: CARD_WIDTH, height: CARD_HEIGHT }
  return aspect >= 1
    ? { width: CARD_HEIGHT, height: CARD_HEIGHT / aspect }
    : { width: CARD_HEIGHT * aspect, height: CARD_HEIGHT }
}

const frontOf = (face: CardFace, picture: Picture | null): HTMLCanvasElement =>
  face.artifact && picture && picture.naturalWidth > 0 && picture.naturalHeight > 0
    ? artifactFront(picture, face.holo)
    : drawCardFace({ ...face, image: picture })

function artifactFront(picture: Picture, holo: boolean): HTMLCanvasElement {
  const { naturalWidth, naturalHeight } = picture
  const enlarged = Math.max(1, Math.min(2, 1400 / naturalWidth))
  const scale = Math.min(enlarged, LONGEST_SIDE / Math.max(naturalWidth, naturalHeight))
  const surface = newSurface(naturalWidth * scale, naturalHeight * scale)
  const { width, height } = surface
  const pen = surface.getContext('2d')
  pen?.drawImage(picture, 0, 0, width, height)
  if (!pen || !holo) return surface
  pen.globalCompositeOperation = 'screen'
  pen.fillStyle = withStops(pen.createLinearGradient(0, 0, width, height), [
    [0, 'rgb(255 255 255 / 0)'],
    [0.42, 'rgb(255 255 255 / 0.05)'],
    [0.5, 'rgb(210 190 255 / 0.09)'],
    [0.58, 'rgb(255 255 255 / 0.05)'],
    [1, 'rgb(255 255 255 / 0)'],
  ])
  pen.fillRect(0, 0, width, height)
  return surface
}

/** The largest square in the picture's middle. */
function coinFace(picture: Picture): HTMLCanvasElement {
  const surface = newSurface(COIN_SIDE, COIN_SIDE)
  const { naturalWidth, naturalHeight } = picture
  const side = Math.min(naturalWidth, naturalHeight)
  surface
    .getContext('2d')
    ?.drawImage(picture, (naturalWidth - side) / 2, (naturalHeight - side) / 2, side, side, 0, 0, COIN_SIDE, COIN_SIDE)
  return surface
}

/** Returns the address of a canvas as a JPEG. If that address has to be released later, it is added to `owned`. */
async function canvasJpegUrl(surface: HTMLCanvasElement, owned: string[]): Promise<string> {
  const url = await blobUrl(surface, 'image/jpeg', JPEG_QUALITY).catch(() => null)
  if (!url) return surface.toDataURL('image/jpeg', JPEG_QUALITY)
  owned.push(url)
  return url
}
