// Notes what a 3D scene puts on the graphics card, so that all of it can be freed: nothing there goes away by itself.
import type { WebGLRenderer } from 'three'

/** Notes what was made, and returns it: `track(new BoxGeometry())`. */
export type Track = <Made extends { dispose(): void }>(made: Made) => Made

export interface Belongings {
  track: Track
  /** Frees everything that was noted. */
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

/**
 * Notes something that is made once, and that all scenes use for as long as the page lives: `const INK = forAll(new
 * MeshBasicMaterial())`.
 */
export const forAll: Track = (one) => {
  shared.add(one)
  return one
}

/** Ends a view. What all scenes share is freed, too, or it would hold on to this view; the other views load it again. */
export function endRenderer(renderer: WebGLRenderer): void {
  for (const one of shared) one.dispose()
  renderer.dispose()
  // Browsers allow only some sixteen views at once. If the ended view still counted, the next one could blank another that is
  // open.
  renderer.forceContextLoss()
}
