// The line of text that the casino shows over its picture.
const SHOWN_MS = 3200

export class Notice {
  private last: { readonly text: string; readonly isRefusal: boolean; until: number | null } | null = null
  private readonly now: () => number

  constructor(now: () => number) {
    this.now = now
  }

  /** Shows a line in place of the one before. */
  say = (text: string): void => {
    this.last = { text, isRefusal: false, until: null }
  }

  /** Says why something can't be used now. `allow` takes the line away again. */
  refuse = (text: string): void => {
    this.last = { text, isRefusal: true, until: null }
  }

  allow(): void {
    if (this.last?.isRefusal) this.last = null
  }

  /**
   * Read this with each frame. A line's time begins when it is first read, so a line that comes while the casino is out
   * of sight waits until the player is back.
   */
  get text(): string | null {
    const { last } = this
    if (!last) return null
    last.until ??= this.now() + SHOWN_MS
    return this.now() < last.until ? last.text : null
  }
}
