// Remembers everything that a 3D scene puts on the graphics card, so that it can be freed. The card frees nothing by
// itself.
import { Sprite, type WebGLRenderer } from 'three'

/** Remembers a thing that was made, and returns it: `track(new BoxGeometry())`. */
export type Track = <Made extends { dispose(): void }>(made: Made) => Made

export interface Belongings {
  track: Track
  /** Frees everything that was remembered. */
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

const shared = new Set<{ dispose(): void }>()

/** Remembers something that is made only once and used by all scenes: `const INK = forAll(new MeshBasicMaterial())`. */
export const forAll: Track = (one) => {
  shared.add(one)
  return one
}

// Three draws all sprites with one shape, which it never frees.
forAll(new Sprite().geometry)

/**
 * Ends a view. This also frees the things that all scenes share, because they would keep this view in memory. The other
 * views load those things again.
 */
export function endRenderer(renderer: WebGLRenderer): void {
  for (const one of shared) one.dispose()
  renderer.dispose()
  // Browsers allow only about sixteen views at the same time. Without this, the ended view would still count, and a new
  // view could blank one that is in use.
  renderer.forceContextLoss()
}
