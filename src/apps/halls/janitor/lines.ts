// Decides what the janitor says, and when.

const LINE_MIN = 3
const LINE_MAX = 140
/** How close the player has to be for the janitor to speak without being asked. */
const EARSHOT = 9
const FIRST_SECONDS = 6
const TRIES = 4

const isLine = (line: unknown): line is string =>
  typeof line === 'string' && line.length >= LINE_MIN && line.length <= LINE_MAX && !/\p{Cc}/u.test(line)

/** Returns the lines that the janitor can say, each once. These are short texts without line breaks. */
export function cleanJanitorLines(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  return [...new Set(list.map((line) => (typeof line === 'string' ? line.trim() : line)).filter(isLine))]
}

/**
 * Picks a random line for the janitor. He repeats his last line only if there is no other. Returns undefined for an
 * empty list.
 */
export function pickLine(lines: readonly string[], last: string | null, random: () => number): string | undefined {
  for (let tries = 0; lines.length > 1 && tries < TRIES; tries++) {
    const line = lines[Math.floor(random() * lines.length)]
    if (line !== last) return line
  }
  return lines.find((line) => line !== last) ?? lines[0]
}

export class Talk {
  lines: readonly string[] = []
  private last: string | null = null
  private due = FIRST_SECONDS

  constructor(
    private readonly say: (text: string) => void,
    private readonly random: () => number = Math.random,
  ) {}

  /** Call this each time the scene is drawn. Every now and then, the janitor says something if the player is near. */
  step(dt: number, away: number): void {
    this.due -= dt
    if (this.due > 0) return
    this.due = 9 + 8 * this.random()
    if (away <= EARSHOT) this.next()
  }

  /** Makes the janitor answer somebody who talks to him. Returns false if he has nothing to say. */
  answer(): boolean {
    if (!this.next()) return false
    this.due = 12 + 8 * this.random()
    return true
  }

  private next(): boolean {
    const line = pickLine(this.lines, this.last, this.random)
    if (line === undefined) return false
    this.last = line
    this.say(line)
    return true
  }
}
