// How the hero is seen: 1.465 pixels a centimetre, so that he stands 270 pixels tall.
import type { View } from '../solid/render.ts'

export const VIEW = { w: 460, h: 380, at: [230, 330], scale: 1.465, eye: 1600, near: 240 } as const satisfies View
