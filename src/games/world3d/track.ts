// What a 3D scene makes lies on the graphics card until somebody frees it: whoever builds one notes each piece here.
import type { WebGLRenderer } from 'three'

/** Notes what was made, and returns it: `track(new BoxGeometry())`. */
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

const shared = new Set<{ dispose(): void }>()

/** For what is made once and serves all scenes, as long as the page lives: `const INK = forAll(new MeshBasicMaterial())`. */
export const forAll: Track = (one) => {
  shared.add(one)
  return one
}

/** Ends a view. What all scenes share is freed, too, or it would hold on to this view; the other views load it again. */
export function endRenderer(renderer: WebGLRenderer): void {
  for (const one of shared) one.dispose()
  renderer.dispose()
  // Browsers allow only some sixteen views at once. If this one still counted, the next could blank one that is open.
  renderer.forceContextLoss()
}
