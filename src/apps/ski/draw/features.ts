// Draws the features that lie in the snow instead of standing on it. The skier is always drawn over them.

import { box, sprite } from '#games/pixels/pen/strokes.ts'
import type { FeatureKind } from '#games/ski/features.ts'
import { ellipse, type Pen } from './pen.ts'

type Drawing = (pen: Pen, x: number, y: number) => void

export const LYING: Partial<Record<FeatureKind, Drawing>> = {
  hole: (pen, x, y) => {
    ellipse(pen, '#eef6fb', x, y - 3, 9, 5)
    ellipse(pen, '#2c5d86', x, y - 3, 7, 3.5)
    box(pen, '#1d4466', x - 4, y - 3, 8)
  },
  pool: (pen, x, y) => {
    ellipse(pen, '#9cc3c9', x, y - 4, 11, 4.5)
    box(pen, '#7fb0b8', x - 6, y - 4, 12)
  },
  dune: (pen, x, y) => {
    ellipse(pen, '#e6d6aa', x, y - 4, 14, 4)
    box(pen, '#d2bf8c', x - 9, y - 2, 18)
  },
  crevasse: (pen, x, y) => {
    box(pen, '#9fc6e2', x - 12, y - 3, 24, 4)
    for (let tooth = 0; tooth < 11; tooth++) box(pen, '#2c5d86', x - 11 + 2 * tooth, y - 2 + (tooth % 2), 2, 2)
  },
  mogul: (pen, x, y) => {
    ellipse(pen, '#ffffff', x, y - 2, 6, 2.5)
    box(pen, '#cdd5df', x - 3, y, 7)
  },
  ridge: (pen, x, y) => {
    box(pen, '#d6ebf7', x - 9, y - 3, 18, 3)
    box(pen, '#ffffff', x - 8, y - 4, 16)
    box(pen, '#9fc6e2', x - 9, y, 18)
  },
  ramp: (pen, x, y) => sprite(pen, 'ramp', x, y),
}
