/*
 * Gives each kind of drawing the name that users see.
 */
import type { DrawingKind } from '../core/drawings.ts'

export const DRAWING_LABELS: Readonly<Record<DrawingKind, string>> = {
  svg: 'Drawing',
  html: 'Page',
  blender: 'Blender script',
}
