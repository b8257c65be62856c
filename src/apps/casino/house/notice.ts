// The one line that the casino says over its picture.
const SHOWN_MS = 3200

export class Notice {
  private last: { readonly text: string; readonly until: number } | null = null
  private readonly now: () => number

  constructor(now: () => number) {
    this.now = now
  }

  /** Takes the place of the line before. */
  say = (text: string): void => {
    this.last = { text, until: this.now() + SHOWN_MS }
  }

  get text(): string | null {
    return this.last && this.now() < this.last.until ? this.last.text : null
  }
}
