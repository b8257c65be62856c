// Loads the works' pictures into the graphics memory, reduced to a size that suits the device. If memory is short,
// pictures that hang in no frame are removed.
import type { Texture } from 'three'
import { loadPicture } from '#common/picture.ts'
import { paintedTexture } from '#games/world3d/painting.ts'
import type { HallsItem } from '../exhibits/exhibit.ts'
import type { HallsHost } from '../exhibits/source.ts'
import { CARD_HEIGHT, CARD_WIDTH, paintWordsCard } from './words-card.ts'

export interface ExhibitTexture {
  map: Texture
  /** Width over height. */
  aspect: number
}

const MB = 1_000_000
/** The memory for all pictures together, in bytes. Phones close pages that use too much. */
const ROOM = 100 * MB
const KEPT_MAX = 112
const KEPT = 84

/**
 * Returns how long the longer side of the next picture may be, in pixels. The more memory is used, the smaller the
 * picture.
 */
export function sideFor(used: number, touch: boolean): number {
  if (used > 0.85 * ROOM) return 256
  return touch || used > 0.45 * ROOM ? 512 : 1024
}

/** The memory that a picture takes, in bytes. This includes the smaller copies that are shown from a distance. */
const sizeOf = (width: number, height: number): number => (width * height * 4 * 4) / 3

interface Kept {
  texture: Promise<ExhibitTexture | null>
  /** The memory that the picture takes, in bytes; 0 while it loads, and if it can't be loaded. */
  size: number
}

export class ExhibitPictures {
  private readonly kept = new Map<string, Kept>()
  private closed = false

  constructor(
    private readonly host: Pick<HallsHost, 'picture'>,
    private readonly touch: boolean,
  ) {}

  /**
   * Returns the picture of a work, or a card if the work only has words. Returns null if the picture can't be loaded.
   * The next try then comes only after `trim` has removed the work.
   */
  textureOf(item: HallsItem): Promise<ExhibitTexture | null> {
    const known = this.kept.get(item.id)
    if (known) return known.texture
    const entry: Kept = { texture: Promise.resolve(null), size: 0 }
    entry.texture = this.load(item, entry)
    this.kept.set(item.id, entry)
    return entry.texture
  }

  /**
   * Removes pictures that hang in no frame, the oldest first, if there are too many pictures or they take too much
   * memory.
   */
  trim(hangs: (id: string) => boolean): void {
    const tooMany = this.kept.size > KEPT_MAX
    for (const [id, entry] of this.kept) {
      if (!(tooMany && this.kept.size > KEPT) && this.used <= 0.45 * ROOM) return
      // Pictures that are loading or have failed take no memory. Removing them only helps if there are too many.
      if (hangs(id) || (!entry.size && !tooMany)) continue
      this.kept.delete(id)
      free(entry)
    }
  }

  dispose(): void {
    this.closed = true
    for (const entry of this.kept.values()) free(entry)
    this.kept.clear()
  }

  private get used(): number {
    let sum = 0
    for (const { size } of this.kept.values()) sum += size
    return sum
  }

  private async load(item: HallsItem, entry: Kept): Promise<ExhibitTexture | null> {
    if (item.kind !== 'picture' || !item.imageUrls?.length) {
      entry.size = sizeOf(CARD_WIDTH, CARD_HEIGHT)
      const map = paintedTexture(CARD_WIDTH, CARD_HEIGHT, (pen) => paintWordsCard(pen, item))
      return { map, aspect: CARD_WIDTH / CARD_HEIGHT }
    }
    for (const address of item.imageUrls) {
      const image = await this.imageAt(address)
      if (this.closed) return null
      if (image) return this.drawn(image, entry)
    }
    return null
  }

  /** Returns null if the address fails, so that the next one is tried. */
  private async imageAt(address: string): Promise<HTMLImageElement | null> {
    try {
      return await loadPicture(await this.host.picture(address), { anonymous: true })
    } catch {
      return null
    }
  }

  private drawn(image: HTMLImageElement, entry: Kept): ExhibitTexture {
    const { naturalWidth: width, naturalHeight: height } = image
    const scale = Math.min(1, sideFor(this.used, this.touch) / Math.max(width, height))
    const w = Math.max(1, Math.round(width * scale))
    const h = Math.max(1, Math.round(height * scale))
    entry.size = sizeOf(w, h)
    return { map: paintedTexture(w, h, (pen) => pen.drawImage(image, 0, 0, w, h)), aspect: w / h }
  }
}

const free = ({ texture }: Kept): void => void texture.then((made) => made?.map.dispose())
