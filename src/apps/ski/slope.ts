// Reads the districts that the slope runs through, while somebody skis towards them.
import { hosts } from '#common/hosts.ts'
import { type District, DistrictPage } from '#games/land/district.ts'
import { DistrictStore } from '#games/land/district-store.ts'
import { COMPACT_PAGE, compactSurveyPage } from '#games/land/survey.ts'
import { askReader } from '#reader/answer.ts'

const CLOSE_PAGE = 100

export class Slope {
  readonly #store = new DistrictStore()
  /**
   * The first district of each page that was asked for: of long pages in `#wide`, of short ones in `#close`. No page is
   * asked for twice, even if the request failed.
   */
  readonly #wide = new Set<number>()
  readonly #close = new Set<number>()
  #readFor = -1

  readonly landAt = (district: number): District | null => this.#store.get(district)

  /** Reads the land around a district in the background. */
  ensure(district: number): void {
    if (district === this.#readFor) return
    this.#readFor = district
    const wide = Math.floor(district / COMPACT_PAGE) * COMPACT_PAGE
    if (!this.#wide.has(wide)) void this.#readWide(wide)
    const close = Math.floor(district / CLOSE_PAGE) * CLOSE_PAGE
    for (const from of [close, close + CLOSE_PAGE])
      if (!this.#close.has(from) && !this.#isRead(from)) void this.#readClose(from)
  }

  #isRead(from: number): boolean {
    for (let at = from; at < from + CLOSE_PAGE; at++) if (!this.#store.has(at)) return false
    return true
  }

  async #readWide(from: number): Promise<void> {
    this.#wide.add(from)
    const page = await compactSurveyPage(hosts.reader, from).catch(() => null)
    if (page) this.#store.add(page)
  }

  async #readClose(from: number): Promise<void> {
    this.#close.add(from)
    try {
      const path = `/api/velmora/map?from=${from}&count=${CLOSE_PAGE}`
      this.#store.put((await askReader(path, DistrictPage, { first: true })).districts)
    } catch {
      // Without an answer, this part of the slope stays as it is.
    }
  }
}
