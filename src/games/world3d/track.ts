// What a 3D scene makes lies on the graphics card until somebody frees it: whoever builds one notes each piece here.

/** Notes what was made, and gives it back: `track(new BoxGeometry())`. */
export type Track = <Made extends { dispose(): void }>(made: Made) => Made

export interface Belongings {
  track: Track
  /** Frees all of it, once. */
  free(): void
}

export function belongings(): Belongings {
  const made = new Set<{ dispose(): void }>()
  return {
    track(one) {
      made.add(one)
      return one
    },
    free() {
      for (const one of made) one.dispose()
      made.clear()
    },
  }
}
