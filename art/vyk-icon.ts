// The app's mark in a browser's tab: the vyk's head. Draw it again with: node scripts/run.mjs art/vyk-icon.ts
import { writeFileSync } from 'node:fs'
import { pixelPath } from '#ui/vyk/pixel-path.ts'
import { VYK_PALETTE, VYK_SPRITE } from '#ui/vyk/vyk-sprite.ts'

/** Light enough for the black ears to show, in light and dark tabs. */
const GROUND = '#a984e8'
/** Around the nine pixels of the head. */
const MARGIN = 1
const SIDE = VYK_SPRITE.length + 2 * MARGIN

const paths = Object.entries(VYK_PALETTE).map(
  ([letter, colour]) =>
    `<path fill="${colour}" d="${pixelPath(VYK_SPRITE, (pixel) => pixel === letter, MARGIN, MARGIN)}"/>`,
)
const ground = `<rect width="${SIDE}" height="${SIDE}" rx="2" fill="${GROUND}"/>`
writeFileSync(
  'public/brand/vyk-icon.svg',
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${SIDE} ${SIDE}" shape-rendering="crispEdges">${ground}${paths.join('')}</svg>\n`,
)
