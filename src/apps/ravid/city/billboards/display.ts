// A surface that shows one ad after the other. The surfaces don't all change at the same time.
import type { Vector3 } from 'three'
import type { Pen } from '#games/world3d/painting.ts'
import type { OasisAd } from '../../data/ads.ts'
import type { LoadPicture, Picture } from '../glyphs.ts'
import { adsFor, type DisplayKind } from './places.ts'

export const AD_TURN_MS = 20_000

interface Surface {
  kind: DisplayKind
  /** Draws onto the surface, over what it shows now. */
  paint(painter: (pen: Pen) => void): void
  draw(pen: Pen, ad: OasisAd | null, picture: Picture | null): void
  /** How much earlier this surface changes its ad, in milliseconds, so that not all surfaces change at once. */
  offset: number
  /** Where the surface is now: one place for a screen, one for each side of a banner. */
  spots(): readonly Vector3[]
}

export class AdDisplay {
  ad: OasisAd | null = null
  private turn = -1

  constructor(
    readonly surface: Surface,
    private readonly loadPicture: LoadPicture,
  ) {}

  /** Draws the current ad without its picture, or the city's name if there is no ad. */
  begin(): void {
    this.paint(null)
  }

  /**
   * Call this when the list of ads has changed. The next tick then picks an ad from the new list. If that list is
   * empty, the old ad stays.
   */
  reset(): void {
    this.turn = -1
  }

  /** `at` is the number of this display. With it, different displays can show different ads at the same time. */
  tick(ads: readonly OasisAd[], time: number, at: number): void {
    const turn = Math.floor((time + this.surface.offset) / AD_TURN_MS)
    if (turn === this.turn) return
    this.turn = turn
    const mine = adsFor(this.surface.kind, ads)
    const ad = mine[(turn + 3 * at) % mine.length]
    if (ad && ad.key !== this.ad?.key) this.show(ad)
  }

  private show(ad: OasisAd): void {
    this.ad = ad
    this.begin()
    void this.loadPicture(ad.image).then((picture) => {
      // The display may show another ad by now.
      if (picture && this.ad?.key === ad.key) this.paint(picture)
    })
  }

  private paint(picture: Picture | null): void {
    this.surface.paint((pen) => this.surface.draw(pen, this.ad, picture))
  }
}
